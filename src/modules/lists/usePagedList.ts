import { computed, type Ref, ref, shallowRef } from 'vue'
import { type Answer, recordOf } from '@/request/api'
import { isQuiet, quietly } from '@/request/quiet'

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
  let round = 0
  let pageSize = 0
  /** Up to here no row is missing; the furthest page that had rows. */
  let page = 0
  let furthest = 0
  /** How many rows have left the server's list since: the later ones have moved up by as many. */
  let left = 0
  /** What is on its way and takes rows off that list. */
  const shrinking = new Set<Promise<unknown>>()
  /** Rows that are gone, though a page that was asked for before may still hold them. */
  let dropped = new Set<unknown>()

  /** Asks for the next page, unless one is on its way or the end is reached. */
  async function next() {
    if (state.value !== 'end') await lookFurther()
  }

  /** Asks for the next page even past the end: there may be more by now. */
  async function lookFurther() {
    if (state.value === 'loading') return
    const wasComplete = state.value === 'end'
    const quiet = isQuiet() || (aside && state.value !== 'failed')
    const asked = round
    state.value = 'loading'
    if (shrinking.size) await Promise.allSettled(shrinking)
    if (asked === round) await fetchPage({ wasComplete, quiet })
  }

  /** Starts anew at the first page. `keep`: the old rows stay until the new ones are here. */
  async function reset({ keep = false } = {}) {
    round++
    page = furthest = left = 0
    dropped = new Set()
    shrinking.clear()
    state.value = 'loading'
    if (!keep) {
      items.value = []
      started.value = false
    }
    await fetchPage({ quiet: aside })
  }

  async function fetchPage({ wasComplete = false, quiet = false }) {
    const asked = round
    const isFirst = furthest === 0
    const wanted = isFirst ? 1 : Math.max(1, Math.floor(page - left / pageSize) + 1)
    const leftBefore = left
    const wasShrinking = shrinking.size > 0
    let answer: PageOfList<Item, Info>
    try {
      answer = await (quiet ? quietly(() => load(wanted)) : load(wanted))
    } catch (error) {
      console.error(error)
    }
    if (asked !== round) return
    if (!answer) {
      state.value = wasComplete ? 'end' : 'failed'
      return
    }
    const known = new Set(wanted <= furthest ? items.value.map(keyOf) : [])
    let news = answer.items.filter(row => !known.has(keyOf(row)) && !dropped.has(keyOf(row)))
    if (grows && !isFirst) news = behind(items.value, news)
    if (isFirst) pageSize = answer.items.length
    const isEmpty = !answer.items.length
    if (!isEmpty) furthest = Math.max(furthest, wanted)
    page = isEmpty ? wanted - 1 : wanted
    left -= leftBefore
    // Rows that left meanwhile may have moved others past this page, onto the one before: it is read again.
    const isSure = !wasShrinking && !shrinking.size && !left
    if (!isSure) page = Math.max(0, page - 1)
    info.value = answer.info
    items.value = isFirst ? news : [...items.value, ...news]
    started.value = true
    state.value = isSure && (answer.last || isEmpty) ? 'end' : 'idle'
    if (!news.length) await next()
  }

  /** `request` takes rows off the server's list, or may: the next page is asked for after it. */
  function shrink(request: Promise<unknown>, rows = 1) {
    const asked = round
    shrinking.add(request)
    const answered = () => {
      shrinking.delete(request)
      left += rows
      // Of a list begun anew meanwhile, any page may have changed while it was read.
      if (asked !== round) left += furthest * pageSize
      if (asked !== round && state.value === 'end') state.value = 'idle'
    }
    request.then(answered, answered)
  }

  /** A row that was deleted goes from the screen. */
  function drop(row: Item) {
    dropped.add(keyOf(row))
    items.value = items.value.filter(other => keyOf(other) !== keyOf(row))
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
    shrink,
    drop,
    lookUp,
  }
}

export type PagedList<Item = unknown> = Omit<ReturnType<typeof usePagedList<Item>>, 'info'>
