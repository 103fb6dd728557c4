/** A row on its page, or the part of it from `from` on, where it is longer than a page. */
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
}

/** Lays rows of these heights on pages. No row is cut that fits on a page. */
export function pagesOf(heights: number[], { room, head, line }: Paper): Piece[][] {
  const pages: Piece[][] = [[]]
  let left = room - head
  const turn = () => {
    pages.push([])
    left = room
  }
  heights.forEach((height, row) => {
    if (height > left && height <= room) turn()
    let from = 0
    while (height - from > left) {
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
