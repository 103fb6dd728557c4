import { expect, test } from 'vitest'
import { pagesOf, rowsOf } from './printLayout'

test('questions stand two to a row, long ones alone', () => {
  expect(rowsOf([0, 1, 2, 3, 4, 5], new Set([1, 4]))).toEqual([[0], [1], [2, 3], [4], [5]])
})

test('rows fill pages one after the other; what fits on a page is never cut', () => {
  const paper = { room: 1000, head: 150, line: 20, gap: 10 }
  const cases: [heights: number[], pages: string[]][] = [
    [[], ['']],
    [
      [400, 460, 600, 410, 20],
      ['0 1', '2 3', '4'],
    ],
    // Longer than a page: cut between two lines, and followed by the next.
    [
      [300, 2170, 100],
      ['0', '1+0', '1+1000', '1+2000 2'],
    ],
    // The head stands alone before what fits on a page of its own, not before what must be cut anyway.
    [[990], ['', '0']],
    [[1170], ['0+0', '0+840']],
  ]
  for (const [heights, expected] of cases) {
    const pages = pagesOf(heights, paper)
    const isCut = (row: number) => pages.flat().filter(piece => piece.row === row).length > 1
    expect(
      pages.map(page => page.map(({ row, from }) => (isCut(row) ? `${row}+${from}` : row)).join(' ')),
    ).toEqual(expected)
    for (const [row, height] of heights.entries()) {
      const parts = pages.flat().filter(piece => piece.row === row)
      expect(parts.reduce((end, part) => (part.from === end ? end + part.height : Number.NaN), 0)).toBe(
        height,
      )
    }
  }
})
