/**
 * What a page of the PDF shows of a row of questions. Usually that is the whole row. If the row is split between pages,
 * it is the part that begins `from` px below the row's top.
 */
export interface Piece {
  row: number
  from: number
  height: number
}

interface Paper {
  /** Height that a page has for its content. */
  room: number
  /** Height of the header on the first page. */
  head: number
  /** Height of a line of text. A row that is longer than a page is cut between two lines. */
  line: number
  /** Empty space at the end of each row, included in its height. It may be cut off at the end of a page. */
  gap: number
}

/** Puts two questions into each row, but a long one into a row of its own. Questions are given by their positions. */
export function rowsOf(questions: number[], long: Set<number>): number[][] {
  const rows: number[][] = []
  for (const question of questions) {
    const last = rows.at(-1)
    if (last?.length === 1 && !long.has(last[0]!) && !long.has(question)) last.push(question)
    else rows.push([question])
  }
  return rows
}

/** Distributes rows of these heights over pages. Only rows that are longer than a page are split. */
export function pagesOf(heights: number[], { room, head, line, gap }: Paper): Piece[][] {
  const pages: Piece[][] = [[]]
  let left = room - head
  const turn = () => {
    pages.push([])
    left = room
  }
  heights.forEach((height, row) => {
    if (height - gap > left && (height - gap <= room || pages.at(-1)!.length)) turn()
    let from = 0
    while (height - gap - from > left) {
      const part = Math.floor(left / line) * line
      pages.at(-1)!.push({ row, from, height: part })
      from += part
      turn()
    }
    pages.at(-1)!.push({ row, from, height: height - from })
    left -= height - from
  })
  return pages
}
