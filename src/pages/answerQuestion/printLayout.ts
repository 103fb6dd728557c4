/** A row on its page, or the part of it from `from` on, where it goes on on the next one. */
export interface Piece {
  row: number
  from: number
  height: number
}

interface Paper {
  /** What a page has room for. */
  room: number
  /** What the head takes of the first one. */
  head: number
  /** Of text: a row that is too long is cut between two lines. */
  line: number
  /** The last of each row's height stays empty: at the end of a page it needs no room. */
  gap: number
}

/** Puts questions, given by their positions, two to a row. Long ones have a row of their own. */
export function rowsOf(questions: number[], long: Set<number>): number[][] {
  const rows: number[][] = []
  for (const question of questions) {
    const last = rows.at(-1)
    if (last?.length === 1 && !long.has(last[0]!) && !long.has(question)) last.push(question)
    else rows.push([question])
  }
  return rows
}

/** Lays rows of these heights on pages. None is cut but those that are longer than a page. */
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
