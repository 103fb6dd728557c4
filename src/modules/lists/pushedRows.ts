const textsOf = (rows: unknown[]) => rows.map(row => JSON.stringify(row))

interface Place<Row> {
  page: number
  pageSize: number
  /** Nothing: a page didn't come. */
  read: (page: number) => Promise<Row[] | undefined>
}

/**
 * The rows of a growing log's page without those that are `known`, and that newer ones have pushed onto it. Without ids,
 * others may read the same: how many have come in is told by the place where the known ones begin now. Nothing: that
 * didn't come.
 */
export async function withoutPushed<Row>(
  rows: Row[],
  knownRows: Row[],
  { page, pageSize, read }: Place<Row>,
): Promise<Row[] | undefined> {
  const known = textsOf(knownRows)
  const arrived = textsOf(rows)
  if (!arrived.some(text => known.includes(text))) return rows
  const fits = (pushed: number) =>
    arrived.slice(0, pushed).every((text, i) => {
      const place = known.length - pushed + i
      return place < 0 || text === known[place]
    })
  const top: string[] = []
  for (let number = 1; number <= page; number++) {
    const answer = await read(number)
    if (!answer) return undefined
    top.push(...textsOf(answer))
    const grown = top.findIndex((_, place) => top.slice(place).every((text, i) => text === known[i]))
    if (grown < 0) continue
    // Some may have come in since this page was read.
    let pushed = known.length - (page - 1) * pageSize + grown
    while (pushed > 0 && !fits(pushed)) pushed--
    return rows.slice(Math.max(0, pushed))
  }
  return rows
}
