import { computed, type Ref, ref, shallowRef } from 'vue'
import { $http, $quiet, type Http, recordOf, type ServerAnswer } from '@/request/api'
import { pageSize, userActions } from '@/request/core'
import { visits } from '@/runtime/visits'

/** One page of a list: its rows and whether more follow. Nothing: the request failed. */
export type PageOfList<Item, Info = unknown> =
  | {
      items: Item[]
      last: boolean
      /** What arrives beside the rows, like totals. That of the first page counts for the whole list. */
      info?: Info
    }
  | undefined

/** The page in an answer that tells by `more` whether another one follows; `texts` as in `recordOf`. */
export function pageOf<Item>(
  res: ServerAnswer<{ lists?: Item[]; more?: number }>,
  ...texts: string[]
): PageOfList<Item> {
  const answer = recordOf(res, texts)
  return answer && { items: answer.lists ?? [], last: !answer.more }
}

/** The page of a server that doesn't tell whether another one follows: one that isn't full is the last. */
export const pageByLength = <Item, Info>(items: Item[] = [], info?: Info) => ({
  items,
  last: items.length < pageSize,
  info,
})

/** Tells rows that have come in since from those that are known now. Without any list, none is known to be new. */
export function newerThan(rows: { id: number }[] | undefined) {
  const newest = rows ? Math.max(0, ...rows.map(({ id }) => id)) : Number.POSITIVE_INFINITY
  return ({ id }: { id: number }) => id > newest
}

type PagedListState = 'idle' | 'loading' | 'failed' | 'end'

/** So many pages are read again side by side. Browsers open six connections to a host: one is left for the user. */
const abreast = 5

const keyOf = (row: unknown) => (row as { id?: unknown } | null)?.id ?? row

/** A row that is on screen takes what the server says of it now: what the user has opened there stays open. */
function updated<Item>(known: Item | undefined, row: Item): Item {
  if (typeof known !== 'object' || !known) return row
  for (const name of Object.keys(known)) if (!(name in (row as object))) delete known[name as keyof Item]
  return Object.assign(known, row)
}

/**
 * A list that arrives page by page. One request at a time; the page number rises on success only; what was asked for
 * before a reset is dropped when it comes late. `load` asks by the request that it's given. `aside`: it stands beside what
 * its page is about, and comes quietly. `renews`: its rows are read again when they may be old; then several pages are
 * asked for at once, and come in any order.
 */
export function usePagedList<Item, Info = unknown>(
  load: (page: number, request: Http) => Promise<PageOfList<Item, Info>>,
  { aside = false, renews = true }: { aside?: boolean; renews?: boolean } = {},
) {
  const items = ref([]) as Ref<Item[]>
  const info = shallowRef<Info>()
  const state = shallowRef<PagedListState>('idle')
  const started = shallowRef(false)
  const follows = shallowRef(false)
  /** Rises as the list begins anew. */
  let round = 0
  /** Rises as what is being read again is of no use any more. */
  let renewal = 0
  /** The visit that the rows are from. */
  let visit = visits.value
  /** How many rows the first page had. */
  let firstSize = 0
  /** Up to this page no row is missing. */
  let page = 0
  /** The last page that had rows. */
  let furthest = 0
  /** How many rows have left the server's list: later ones have moved up by as many places. */
  let gone = 0
  /** So many of them had left when `page` was counted. */
  let counted = 0
  /** Requests on their way that take rows off that list. */
  const shrinking = new Set<Promise<unknown>>()
  /** Rows that were deleted, though a page that was asked for before may still hold them. */
  let dropped = new Set<unknown>()
  /** The list as it stood when rows were last taken off. */
  let former: Item[] = []

  async function read(number: number, request: Http) {
    try {
      return await load(number, request)
    } catch (error) {
      console.error(error)
      return undefined
    }
  }

  /** Asks for the next page, unless one is on its way or the end is reached. */
  async function next(request = aside ? $quiet : $http) {
    if (state.value !== 'end') await lookFurther(request)
  }

  /** Asks for the next page even past the end: there may be more by now. */
  async function lookFurther(request = $http) {
    if (state.value === 'loading') return
    const before = state.value === 'end' ? 'end' : 'failed'
    const asked = round
    state.value = 'loading'
    if (shrinking.size) await Promise.allSettled(shrinking)
    if (asked === round) await fetchPage(request, before)
  }

  /** Starts anew at the first page. `keep`: the old rows stay until the new ones are here. */
  async function reset({ keep = false, request = $http } = {}) {
    round++
    renewal++
    page = furthest = gone = counted = 0
    dropped = new Set()
    shrinking.clear()
    state.value = 'loading'
    if (!keep) clear()
    await fetchPage(request)
  }

  function clear() {
    items.value = []
    started.value = false
  }

  /** Other rows are wanted. Those on screen stay until these are here, and go if they don't come. */
  async function change(request = $http) {
    const changed = reset({ keep: !!items.value.length, request })
    const mine = round
    await changed
    if (mine === round && state.value === 'failed') clear()
  }

  /** `without`: how the list stands if the page doesn't come. */
  async function fetchPage(request: Http, without: PagedListState = 'failed') {
    const asked = round
    const isFirst = furthest === 0
    if (isFirst) visit = visits.value
    // The page on which the first row that isn't here yet stands by now.
    const wanted = isFirst ? 1 : Math.max(1, Math.floor(page - (gone - counted) / firstSize) + 1)
    const goneBefore = gone
    const wasShrinking = shrinking.size > 0
    const answer = await read(wanted, request)
    if (asked !== round) return
    if (!answer) {
      state.value = without
      return
    }
    const known = new Set(wanted <= furthest ? items.value.map(keyOf) : [])
    const added = answer.items.filter(row => !known.has(keyOf(row)) && !dropped.has(keyOf(row)))
    if (isFirst) takeHead(answer)
    const isEmpty = !answer.items.length
    if (!isEmpty) furthest = Math.max(furthest, wanted)
    counted = goneBefore
    // Rows that left meanwhile may have moved others past this page, onto the one before: it is read again.
    const isSure = !wasShrinking && !shrinking.size && gone === counted
    page = Math.max(0, wanted - (isEmpty ? 1 : 0) - (isSure ? 0 : 1))

    follows.value = !answer.last
    items.value = isFirst ? added : [...items.value, ...added]
    started.value = true
    state.value = isSure && (answer.last || isEmpty) ? 'end' : 'idle'
    if (!added.length) await next(request)
  }

  function takeHead(first: NonNullable<PageOfList<Item, Info>>) {
    firstSize = first.items.length
    info.value = first.info
  }

  /**
   * Reads the pages again that are here, quietly, also those that come meanwhile. The old rows stay until all have come, or
   * if one doesn't.
   */
  async function renew() {
    if (!started.value) {
      if (state.value === 'failed') await next($quiet)
      return
    }
    visit = visits.value
    if (shrinking.size) await Promise.allSettled(shrinking)
    const mine = ++renewal
    const actions = userActions()
    /** What is read may not know of what the user has done meanwhile. */
    const isOfUse = () => mine === renewal && !shrinking.size && actions === userActions()
    const pages: PageOfList<Item, Info>[] = []
    let asked = 0
    /** The first page that ends the list, or didn't come: none behind it counts. */
    let end = Number.POSITIVE_INFINITY
    async function readOn() {
      while (isOfUse() && asked < Math.min(end, furthest || 1)) {
        const number = ++asked
        const answer = await read(number, $quiet)
        pages[number - 1] = answer
        if (!answer?.items.length || answer.last) end = Math.min(end, number)
      }
    }
    await Promise.all(Array.from({ length: abreast }, readOn))
    const all = pages.slice(0, end)
    if (isOfUse() && all.every(answer => !!answer)) takeAgain(all)
  }

  function takeAgain(pages: NonNullable<PageOfList<Item, Info>>[]) {
    const final = pages.at(-1)!
    const reached = final.items.length ? pages.length : pages.length - 1
    takeHead(pages[0]!)
    const rows = pages.flatMap(({ items }) => items).filter(row => !dropped.has(keyOf(row)))
    // Ids may repeat: the first row takes the place of the first, and none stands there twice.
    const old = new Map(items.value.map(row => [keyOf(row), row] as const).reverse())
    items.value = rows.map(row => {
      const known = old.get(keyOf(row))
      old.delete(keyOf(row))
      return updated(known, row)
    })
    follows.value = !final.last
    started.value = true
    // A page on its way still follows these, unless it is the first or the list has become shorter.
    if (state.value !== 'loading' || !page || reached < page) {
      round++
      state.value = final.last || !final.items.length ? 'end' : 'idle'
    }
    page = furthest = reached
    counted = gone
  }

  /** The rows are on screen: those of an earlier visit are read again. */
  function show() {
    if (renews && visit !== visits.value) renew()
  }

  /** `request` takes rows off the server's list, or may: the next page is asked for after it. */
  function shrink(request: Promise<unknown>, rows = 1) {
    const asked = round
    former = items.value
    shrinking.add(request)
    const answered = () => {
      shrinking.delete(request)
      renewal++
      gone += rows
      // Of a list begun anew meanwhile, any page may have changed while it was read.
      if (asked !== round) gone += furthest * firstSize
      if (asked !== round && state.value === 'end') state.value = 'idle'
    }
    request.then(answered, answered)
  }

  /** A row that was deleted goes from the screen. */
  function drop(row: Item) {
    dropped.add(keyOf(row))
    items.value = items.value.filter(other => keyOf(other) !== keyOf(row))
  }

  /** None of these rows is in the list, which is here to its end or to a row that stood behind them. */
  function lacks(...rows: Item[]) {
    const isGone = (row: Item) => !items.value.some(other => keyOf(other) === keyOf(row))
    const last = Math.max(...rows.map(row => former.findIndex(other => keyOf(other) === keyOf(row))))
    return started.value && rows.every(isGone) && !(follows.value && former.slice(last + 1).every(isGone))
  }

  /**
   * A row as the server has it now, if it's still on its page or has moved up by one; the list stays as it is. null: it is
   * elsewhere or gone. Nothing: a page didn't come.
   */
  async function lookUp(row: Item): Promise<Item | null | undefined> {
    const isRow = (other: Item) => keyOf(other) === keyOf(row)
    const own = Math.floor(items.value.findIndex(isRow) / firstSize) + 1
    for (let number = own; number > 0 && number > own - 2; number--) {
      const answer = await read(number, $quiet)
      if (!answer) return undefined
      const found = answer.items.find(isRow)
      if (found) return found
    }
    return null
  }

  /** Before something is added to the list: the result finds it there. */
  function newRow(isWanted: (row: Item) => boolean) {
    const isNew = newerThan(started.value ? (items.value as { id: number }[]) : undefined)
    return async (request: Http) =>
      (await load(1, request))?.items.find(row => isNew(row as { id: number }) && isWanted(row))
  }

  return {
    items,
    info,
    state,
    /** The first page is here. */
    started,
    /** The server spoke of another page, though the last one may have been empty. */
    follows,
    isEmpty: computed(() => started.value && items.value.length === 0),
    next,
    lookFurther,
    reset,
    change,
    renew,
    show,
    shrink,
    drop,
    lacks,
    lookUp,
    newRow,
  }
}

export type PagedList<Item = unknown> = Omit<ReturnType<typeof usePagedList<Item>>, 'info'>
