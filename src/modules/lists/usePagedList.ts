import { computed, type Ref, ref, shallowRef } from 'vue'
import { $http, $quiet, type Http, recordOf, type ServerAnswer } from '@/request/api'
import { pageSize, userActions } from '@/request/core'
import { visits } from '@/runtime/visits'

/** One page of a list: its rows, and whether it is the last page. `undefined` means that the request failed. */
export type PageOfList<Item, Info = unknown> =
  | {
      items: Item[]
      last: boolean
      /** Other data in the server's answer, like totals. The list keeps only what came with its first page. */
      info?: Info
    }
  | undefined

/**
 * Reads a page from an answer whose field `more` tells whether another page follows. `texts`: the names of fields whose
 * texts must not be turned into numbers.
 */
export function pageOf<Item>(
  res: ServerAnswer<{ lists?: Item[]; more?: number }>,
  ...texts: string[]
): PageOfList<Item> {
  const answer = recordOf(res, texts)
  return answer && { items: answer.lists ?? [], last: !answer.more }
}

/** For endpoints that don't tell whether another page follows: a page that isn't full is the last one. */
export const pageByLength = <Item, Info>(items: Item[] = [], info?: Info) => ({
  items,
  last: items.length < pageSize,
  info,
})

/**
 * Returns a function that tells by a row's id whether the row is newer than all these `rows`. If `rows` is missing, no
 * row counts as new, since the old ones aren't known.
 */
export function newerThan(rows: { id: number }[] | undefined) {
  const newest = rows ? Math.max(0, ...rows.map(({ id }) => id)) : Number.POSITIVE_INFINITY
  return ({ id }: { id: number }) => id > newest
}

type PagedListState = 'idle' | 'loading' | 'failed' | 'end'

/**
 * When `renew` reads the loaded pages again, it requests this many at the same time. Browsers open at most six
 * connections to a host, so one stays free for what the user does meanwhile.
 */
const abreast = 5

const keyOf = (row: unknown) => (row as { id?: unknown } | null)?.id ?? row

/**
 * Copies a row's new data into the object that is already on screen. For a new object, Vue would draw the row anew, and
 * what the user has opened in the row would close.
 */
function updated<Item>(known: Item | undefined, row: Item): Item {
  if (typeof known !== 'object' || !known) return row
  for (const name of Object.keys(known)) if (!(name in (row as object))) delete known[name as keyof Item]
  return Object.assign(known, row)
}

/**
 * Loads a list page by page, one request at a time. Answers to requests from before a `reset` are dropped.
 * - `load` must send its request by the function `request`, which decides whether a failure shows a message.
 * - `aside`: the list is only an extra on its page, so `next` shows no message if it fails.
 * - `renews`: the loaded pages are read again when they may be out of date. For this, `load` is called for several
 *   pages at once, and their answers may come in any order.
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
  /** A counter that rises when the list begins anew. Answers to requests that were sent before this are dropped. */
  let round = 0
  /**
   * `renew` reads the loaded pages of the list again. This counter rises when a running `renew` has become useless, for
   * example because a row was deleted. The pages that this `renew` has read are then dropped.
   */
  let renewal = 0
  /** The counter `visits` as it was when the rows were loaded. If it has risen since, the rows may be out of date. */
  let visit = visits.value
  /** The number of rows on the first page. It serves to calculate on which page a row stands. */
  let firstSize = 0
  /** The number of the page up to which the list is complete. Loading goes on after this page. */
  let page = 0
  /** The number of the last page that came with rows. If that page must be read again, `page` is lower. */
  let furthest = 0
  /**
   * How many rows may have been removed from the server's list: removals that were refused or cancelled count, too. The
   * rows after them have moved up, maybe to an earlier page.
   */
  let gone = 0
  /**
   * The value of `gone` when the request for the latest answer was sent. `gone - counted` tells by how many rows, at
   * most, the rest of the server's list has moved up since.
   */
  let counted = 0
  /** Requests under way that remove rows from the server's list. */
  const shrinking = new Set<Promise<unknown>>()
  /** The keys of deleted rows. A page that was requested before the deletion may still contain these rows. */
  let dropped = new Set<unknown>()
  /** The rows as they were before the last removal. Their order tells `lacks` which rows stood behind a removed one. */
  let former: Item[] = []

  async function read(number: number, request: Http) {
    try {
      return await load(number, request)
    } catch (error) {
      console.error(error)
      return undefined
    }
  }

  /** Asks for the next page, unless a page is being loaded or the list has ended. */
  async function next(request = aside ? $quiet : $http) {
    if (state.value !== 'end') await lookFurther(request)
  }

  /** Asks for the next page even if the list has ended, since the server may have more rows by now. */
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

  /**
   * Loads other rows, for example after the user has chosen another category. The old rows stay until the request ends.
   * They go even if it fails, since they belong to the former category.
   */
  async function change(request = $http) {
    const changed = reset({ keep: !!items.value.length, request })
    const mine = round
    await changed
    if (mine === round && state.value === 'failed') clear()
  }

  /** Loads the next page. `without`: the state that the list gets if the request fails. */
  async function fetchPage(request: Http, without: PagedListState = 'failed') {
    const asked = round
    const isFirst = furthest === 0
    if (isFirst) visit = visits.value
    // The number of the page to read next. If rows were deleted on the server, the first row that isn't loaded yet may
    // have moved up to an earlier page.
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
    // If rows were deleted on the server during the request, the rows after them have moved up, and some may be missing
    // from this answer. To get these, loaded pages are read again.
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
   * Reads all loaded pages again in the background, even pages that are first loaded while this goes on. The old rows
   * are replaced once all pages have come. If a page doesn't come, the old rows stay.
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
    /**
     * Whether the newly loaded pages of the list may replace the old ones. If the user has changed something since
     * `renew` began, the new pages may lack this change.
     */
    const isOfUse = () => mine === renewal && !shrinking.size && actions === userActions()
    const pages: PageOfList<Item, Info>[] = []
    let asked = 0
    /** The number of the first page that ends the list or couldn't be loaded. Infinite until there is such a page. */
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
    // Two rows may share an id, but no object may be in the list twice, since it is the key of its row on screen. So
    // each old object is used only once. If several share an id, `reverse` makes the map keep the first.
    const old = new Map(items.value.map(row => [keyOf(row), row] as const).reverse())
    items.value = rows.map(row => {
      const known = old.get(keyOf(row))
      old.delete(keyOf(row))
      return updated(known, row)
    })
    follows.value = !final.last
    started.value = true
    // If the next page is being loaded, its rows will still fit behind the renewed ones. But a request for the first
    // page, or for a page behind the new end of a shorter list, has become useless: `round++` drops its answer.
    if (state.value !== 'loading' || !page || reached < page) {
      round++
      state.value = final.last || !final.items.length ? 'end' : 'idle'
    }
    page = furthest = reached
    counted = gone
  }

  /**
   * To be called when the list appears on the screen. Reads the rows again if they may be out of date, for example
   * because the user was away for some minutes.
   */
  function show() {
    if (renews && visit !== visits.value) renew()
  }

  /**
   * To be called with a `request` that may remove rows from the server's list. Until the server has answered, no
   * further page is loaded, since a removal moves the later rows to other pages.
   */
  function shrink(request: Promise<unknown>, rows = 1) {
    const asked = round
    former = items.value
    shrinking.add(request)
    const answered = () => {
      shrinking.delete(request)
      renewal++
      gone += rows
      // If the list began anew while the server removed the rows, some pages may have been read before the removal and
      // others after it, so that rows between them are missing. A `gone` this high makes the list read all pages again.
      if (asked !== round) gone += furthest * firstSize
      if (asked !== round && state.value === 'end') state.value = 'idle'
    }
    request.then(answered, answered)
  }

  /** Removes a deleted row from the screen. */
  function drop(row: Item) {
    dropped.add(keyOf(row))
    items.value = items.value.filter(other => keyOf(other) !== keyOf(row))
  }

  /**
   * Whether these rows have certainly left the server's list. For this, none of them may be among the loaded rows, and
   * the part of the list that isn't loaded can't contain them, either. That is certain if the list is loaded to its
   * end, or if a row that stood below them is loaded.
   */
  function lacks(...rows: Item[]) {
    const isGone = (row: Item) => !items.value.some(other => keyOf(other) === keyOf(row))
    const last = Math.max(...rows.map(row => former.findIndex(other => keyOf(other) === keyOf(row))))
    return started.value && rows.every(isGone) && !(follows.value && former.slice(last + 1).every(isGone))
  }

  /**
   * Asks the server for the current data of a row, without changing the list. Reads the row's page and, if the row has
   * moved up, the page before. Returns null if the row is on neither page, and `undefined` if a request failed.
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

  /**
   * To be called before the app sends a new row to the server. Returns a function that looks for this row in the
   * server's list. If the server's answer to the sent row gets lost, this tells whether the row was saved.
   */
  function newRow(isWanted: (row: Item) => boolean) {
    const isNew = newerThan(started.value ? (items.value as { id: number }[]) : undefined)
    return async (request: Http) =>
      (await load(1, request))?.items.find(row => isNew(row as { id: number }) && isWanted(row))
  }

  return {
    items,
    info,
    state,
    /** true once the first page has come. */
    started,
    /**
     * Whether the server's last answer announced another page. This can be true although the list has ended, because an
     * answer without rows also ends the list.
     */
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
