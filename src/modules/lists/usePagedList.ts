import { computed, type Ref, ref, shallowRef } from 'vue'
import { type Answer, recordOf } from '@/request/api'
import { quietly } from '@/request/quiet'

/** One page of a list: its rows and whether more follow. Nothing: the request failed. */
export type PageOfList<Item, Info = unknown> =
  | {
      items: Item[]
      last: boolean
      /** What arrives beside the rows, like totals: it goes the way of its page. */
      info?: Info
    }
  | undefined

/** The page in an answer that tells by `more` whether another one follows; `texts` as in `recordOf`. */
export function pageOf<Item>(
  res: Answer<{ lists?: Item[]; more?: number }>,
  ...texts: string[]
): PageOfList<Item> {
  const answer = recordOf(res, ...texts)
  return answer && { items: answer.lists ?? [], last: !answer.more }
}

type PagedListState = 'idle' | 'loading' | 'failed' | 'end'

const keyOf = (row: unknown) => (row as { id?: unknown } | null)?.id ?? row

/** New rows on top push known ones onto the next page: what remains of it, by the longest run that both have. */
function behind<Item>(known: Item[], arrived: Item[]): Item[] {
  const old = known.map(row => JSON.stringify(row))
  const texts = arrived.map(row => JSON.stringify(row))
  let longest = 0
  let skipped = 0
  for (let news = 1; news < old.length + texts.length; news++) {
    const run = texts.slice(Math.max(0, news - old.length), news)
    const start = Math.max(0, old.length - news)
    if (run.length <= longest || run.some((text, i) => text !== old[start + i])) continue
    longest = run.length
    skipped = news
  }
  return arrived.slice(skipped)
}

/**
 * A list that arrives page by page. One request at a time; the page number rises on success only; what was asked for
 * before a reset is dropped when it comes late. `grows`: a log without ids, whose newest rows come in on top. `aside`: it
 * stands beside what its page is about, and leads nowhere until the user asks again for what didn't come.
 */
export function usePagedList<Item, Info = unknown>(
  load: (page: number) => Promise<PageOfList<Item, Info>>,
  { grows = false, aside = false } = {},
) {
  const items = ref([]) as Ref<Item[]>
  const info = shallowRef<Info>()
  const state = shallowRef<PagedListState>('idle')
  const started = shallowRef(false)
  /** The one after which to go on, and the last one ever read since the reset. */
  let page = 0
  let furthest = 0
  let pageSize = 0
  let round = 0
  /** Rows that have left the server's list, which moved the later ones up, and whether they are still shown. */
  let left = new Map<unknown, boolean>()
  /** How many of them the pages read so far don't reckon with. */
  let gap = 0
  /** The page after which rows may be missing, as others had left before it was known. */
  let sureTo = Number.POSITIVE_INFINITY

  /** Asks for the next page, unless one is on its way or the end is reached. */
  async function next() {
    if (state.value !== 'end') await lookFurther()
  }

  /** Asks for the next page even past the end: there may be more by now. */
  async function lookFurther() {
    if (state.value !== 'loading') await fetchPage(nextPage(), round)
  }

  /** The one on which the first row not seen yet stands now. */
  const nextPage = () => (pageSize ? Math.floor(page - gap / pageSize) : page) + 1

  /** Starts anew at the first page. `keep`: the old rows stay until the new ones are here. */
  async function reset({ keep = false } = {}) {
    round++
    page = furthest = gap = 0
    left = new Map()
    sureTo = Number.POSITIVE_INFINITY
    state.value = 'idle'
    if (!keep) {
      items.value = []
      started.value = false
    }
    await fetchPage(1, round)
  }

  async function fetchPage(wanted: number, asked: number) {
    const wasComplete = state.value === 'end'
    const isFirst = furthest === 0
    const reckoned = gap
    const isQuiet = aside && state.value !== 'failed'
    state.value = 'loading'
    let answer: PageOfList<Item, Info>
    try {
      answer = await (isQuiet ? quietly(() => load(wanted)) : load(wanted))
    } catch (error) {
      console.error(error)
    }
    if (asked !== round) return
    if (!answer) {
      state.value = wasComplete ? 'end' : 'failed'
      return
    }
    const known = new Set(wanted <= furthest ? items.value.map(keyOf) : [])
    let news = answer.items.filter(
      row => !known.has(keyOf(row)) && (!left.has(keyOf(row)) || (isFirst && left.get(keyOf(row)))),
    )
    if (grows && !isFirst) news = behind(items.value, news)
    if (isFirst) pageSize = answer.items.length
    if (answer.items.length) furthest = Math.max(furthest, wanted)
    page = Math.min(furthest, wanted)
    gap -= reckoned
    // Rows that left meanwhile may have moved others past this page, onto the one before.
    if (gap) page = Math.max(1, Math.min(page - 1, sureTo))
    sureTo = Number.POSITIVE_INFINITY
    info.value = answer.info
    items.value = isFirst ? news : [...items.value, ...news]
    started.value = true
    state.value = !gap && (answer.last || !answer.items.length) ? 'end' : 'idle'
    if (!news.length) await next()
  }

  /**
   * A row has left the server's list, or may have: nothing is skipped then either. `stays`: it is still shown; `since`:
   * the `position` when the server was told, if its answer took a while.
   */
  function remove(row: Item, { stays = false, since = page } = {}) {
    left.set(keyOf(row), stays)
    gap++
    if (since < page) {
      if (state.value === 'loading') sureTo = Math.min(sureTo, since)
      else page = Math.max(1, since)
      if (state.value === 'end') state.value = 'idle'
    }
    if (!stays) items.value = items.value.filter(other => keyOf(other) !== keyOf(row))
  }

  /** A row as the server has it now, if it's still on its page or has moved up by one; the list stays as it is. */
  async function lookUp(row: Item): Promise<Item | undefined> {
    const isRow = (other: Item) => keyOf(other) === keyOf(row)
    const own = Math.floor(items.value.findIndex(isRow) / pageSize) + 1
    for (let number = own; number > 0 && number > own - 2; number--) {
      const answer = await quietly(() => load(number))
      const found = answer?.items.find(isRow)
      if (found) return found
    }
    return undefined
  }

  return {
    items,
    info,
    state,
    /** The first page is here. */
    started,
    isEmpty: computed(() => started.value && items.value.length === 0),
    next,
    lookFurther,
    reset,
    remove,
    lookUp,
    position: () => page,
  }
}

export type PagedList<Item = unknown> = Omit<ReturnType<typeof usePagedList<Item>>, 'info'>
