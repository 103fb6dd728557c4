import { expect, test } from 'vitest'
import { pagesOf, rowsOf } from './printLayout'

test('two questions share a row, but a long question has a row of its own', () => {
  expect(rowsOf([0, 1, 2, 3, 4, 5], new Set([1, 4]))).toEqual([[0], [1], [2, 3], [4], [5]])
})

test('only a row that is longer than a page is split between pages', () => {
  const paper = { room: 1000, head: 150, line: 20, gap: 10 }
  const cases: [heights: number[], pages: string[]][] = [
    [[], ['']],
    [
      [400, 460, 600, 410, 20],
      ['0 1', '2 3', '4'],
    ],
    // A row longer than a page is cut between two text lines. The next row follows below its last piece.
    [
      [300, 2170, 100],
      ['0', '1+0', '1+1000', '1+2000 2'],
    ],
    // A row that doesn't fit below the header of page 1, but fits on a whole page, moves to page 2. A row that is too
    // long for any page must be cut anyway, so it begins on page 1.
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
