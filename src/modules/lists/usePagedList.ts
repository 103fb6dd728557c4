import { computed, type Ref, ref, shallowRef } from 'vue'
import { recordOf, type ServerAnswer } from '@/request/api'
import { keepQuiet, quietly } from '@/runtime/quiet'
import { askUndisturbed } from '@/runtime/reload'
import { visits } from '@/runtime/visits'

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
  res: ServerAnswer<{ lists?: Item[]; more?: number }>,
  ...texts: string[]
): PageOfList<Item> {
  const answer = recordOf(res, texts)
  return answer && { items: answer.lists ?? [], last: !answer.more }
}

/** Tells rows that have come in since from those that are known now. Without any list, none is known to be new. */
export function newerThan(rows: { id: number }[] | undefined) {
  const newest = rows ? Math.max(0, ...rows.map(({ id }) => id)) : Number.POSITIVE_INFINITY
  return ({ id }: { id: number }) => id > newest
}

type PagedListState = 'idle' | 'loading' | 'failed' | 'end'

const keyOf = (row: unknown) => (row as { id?: unknown } | null)?.id ?? row

/** A row that is on screen takes what the server says of it now: what the user has opened there stays open. */
function updated<Item>(known: Item | undefined, row: Item): Item {
  if (typeof known !== 'object' || !known) return row
  for (const name of Object.keys(known)) if (!(name in (row as object))) delete known[name as keyof Item]
  return Object.assign(known, row)
}

const textsOf = (rows: unknown[]) => rows.map(row => JSON.stringify(row))

/**
 * A list that arrives page by page. One request at a time; the page number rises on success only; what was asked for
 * before a reset is dropped when it comes late. `grows`: a log without ids, whose newest rows come in on top. `aside`: it
 * stands beside what its page is about, and what comes by itself is asked for quietly. `renews`: after a while away from
 * the app, its rows are read again.
 */
export function usePagedList<Item, Info = unknown>(
  load: (page: number) => Promise<PageOfList<Item, Info>>,
  {
    grows = false,
    aside = false,
    renews = true,
  }: { grows?: boolean | (() => boolean); aside?: boolean; renews?: boolean } = {},
) {
  const items = ref([]) as Ref<Item[]>
  const info = shallowRef<Info>()
  const state = shallowRef<PagedListState>('idle')
  const started = shallowRef(false)
  /** Rises as its pages are read anew. */
  let round = 0
  /** The visit that the rows are from. */
  let visit = visits.value
  /** How many rows the first page had. */
  let pageSize = 0
  /** Up to this page no row is missing. */
  let page = 0
  /** The last page that had rows. */
  let furthest = 0
  /** By how many places the later rows have moved up since, because others have left the server's list. */
  let movedUp = 0
  /** Requests on their way that take rows off that list. */
  const shrinking = new Set<Promise<unknown>>()
  /** Rows that are gone, though a page that was asked for before may still hold them. */
  let dropped = new Set<unknown>()

  /**
   * Asks for the next page, unless one is on its way or the end is reached. Lists do this by themselves; a tap does it
   * after a failure.
   */
  async function next() {
    if (state.value === 'end') return
    if (aside && state.value !== 'failed') await quietly(lookFurther)
    else await lookFurther()
  }

  /** Asks for the next page even past the end: there may be more by now. */
  async function lookFurther() {
    if (state.value === 'loading') return
    const wasComplete = state.value === 'end'
    const inKind = keepQuiet()
    const asked = round
    state.value = 'loading'
    if (shrinking.size) await Promise.allSettled(shrinking)
    if (asked === round) await inKind(() => fetchPage({ wasComplete }))
  }

  /** Starts anew at the first page. `keep`: the old rows stay until the new ones are here. */
  async function reset({ keep = false } = {}) {
    round++
    page = furthest = movedUp = 0
    dropped = new Set()
    shrinking.clear()
    state.value = 'loading'
    if (!keep) clear()
    await fetchPage()
  }

  function clear() {
    items.value = []
    started.value = false
  }

  /** Other rows are wanted. Those on screen stay until these are here, and go if they don't come. */
  async function change() {
    const request = reset({ keep: !!items.value.length })
    const mine = round
    await request
    if (mine === round && state.value === 'failed') clear()
  }

  /** The rows of a page that aren't on screen yet, and weren't deleted since they were asked for. */
  function newRows(rows: Item[], number: number): Item[] {
    const wasRead = number <= furthest
    const known = new Set(wasRead ? items.value.map(keyOf) : [])
    return rows.filter(row => !known.has(keyOf(row)) && !dropped.has(keyOf(row)))
  }

  /**
   * Without the known rows that newer ones have pushed onto this page. Others may read the same: how many have come in is
   * told by the place where the known ones begin now. Nothing: that didn't come.
   */
  async function withoutPushed(rows: Item[], number: number): Promise<Item[] | undefined> {
    const known = textsOf(items.value)
    const arrived = textsOf(rows)
    if (!arrived.some(text => known.includes(text))) return rows
    const fits = (pushed: number) =>
      arrived.slice(0, pushed).every((text, i) => {
        const place = known.length - pushed + i
        return place < 0 || text === known[place]
      })
    const top: string[] = []
    for (let page = 1; page <= number; page++) {
      const answer = await quietly(() => load(page))
      if (!answer) return undefined
      top.push(...textsOf(answer.items))
      const grown = top.findIndex((_, place) => top.slice(place).every((text, i) => text === known[i]))
      if (grown < 0) continue
      // Some may have come in since this page was read.
      let pushed = known.length - (number - 1) * pageSize + grown
      while (pushed > 0 && !fits(pushed)) pushed--
      return rows.slice(Math.max(0, pushed))
    }
    return rows
  }

  async function fetchPage({ wasComplete = false } = {}) {
    const asked = round
    const inKind = keepQuiet()
    const isFirst = furthest === 0
    if (isFirst) visit = visits.value
    // It holds the first row that isn't here yet, where that stands by now.
    const wanted = isFirst ? 1 : Math.max(1, Math.floor(page - movedUp / pageSize) + 1)
    const movedBefore = movedUp
    const wasShrinking = shrinking.size > 0
    let answer: PageOfList<Item, Info>
    let added: Item[] | undefined
    try {
      answer = await load(wanted)
      if (asked !== round) return
      added = answer && newRows(answer.items, wanted)
      if (added && !isFirst && (typeof grows === 'function' ? grows() : grows))
        added = await withoutPushed(added, wanted)
    } catch (error) {
      console.error(error)
    }
    if (asked !== round) return
    if (!answer || !added) {
      state.value = wasComplete ? 'end' : 'failed'
      return
    }
    const isEmpty = !answer.items.length
    if (isFirst) pageSize = answer.items.length
    if (!isEmpty) furthest = Math.max(furthest, wanted)
    page = isEmpty ? wanted - 1 : wanted
    movedUp -= movedBefore
    // Rows that left meanwhile may have moved others past this page, onto the one before: it is read again.
    const isSure = !wasShrinking && !shrinking.size && !movedUp
    if (!isSure) page = Math.max(0, page - 1)

    info.value = answer.info
    items.value = isFirst ? added : [...items.value, ...added]
    started.value = true
    state.value = isSure && (answer.last || isEmpty) ? 'end' : 'idle'
    if (!added.length) await inKind(next)
  }

  /** Reads the pages again that are here. The old rows stay until all have come, or if one doesn't. */
  async function renew() {
    if (!started.value) {
      if (state.value === 'failed') await quietly(next)
      return
    }
    const mine = ++round
    const before = state.value
    const movedBefore = movedUp
    visit = visits.value
    state.value = 'loading'
    const answer = await askUndisturbed(() => readAgain(mine))
    if (mine !== round) return
    state.value = before === 'loading' ? 'idle' : before
    if (!answer) return
    movedUp -= movedBefore
    const old = new Map(items.value.map(row => [keyOf(row), row]))
    items.value = answer.rows.map(row => {
      const known = old.get(keyOf(row))
      old.delete(keyOf(row))
      return updated(known, row)
    })
    page = furthest = answer.page
    state.value = answer.last && !movedUp && !shrinking.size ? 'end' : 'idle'
  }

  async function readAgain(mine: number) {
    const ask = keepQuiet()
    const rows: Item[] = []
    let number = 0
    let last = false
    while (number < Math.max(1, furthest) && !last) {
      number++
      let answer: PageOfList<Item, Info>
      try {
        answer = await ask(() => load(number))
      } catch (error) {
        console.error(error)
      }
      if (!answer || mine !== round) return undefined
      const known = new Set(rows.map(keyOf))
      rows.push(...answer.items.filter(row => !known.has(keyOf(row)) && !dropped.has(keyOf(row))))
      info.value = answer.info
      last = answer.last || !answer.items.length
      if (!answer.items.length) number--
    }
    return { rows, last, page: number }
  }

  /** The rows are on screen: those of an earlier visit are read again. */
  function show() {
    if (renews && visit !== visits.value) renew()
  }

  /** `request` takes rows off the server's list, or may: the next page is asked for after it. */
  function shrink(request: Promise<unknown>, rows = 1) {
    const asked = round
    shrinking.add(request)
    const answered = () => {
      shrinking.delete(request)
      movedUp += rows
      // Of a list begun anew meanwhile, any page may have changed while it was read.
      if (asked !== round) movedUp += furthest * pageSize
      if (asked !== round && state.value === 'end') state.value = 'idle'
    }
    request.then(answered, answered)
  }

  /** A row that was deleted goes from the screen. */
  function drop(row: Item) {
    dropped.add(keyOf(row))
    items.value = items.value.filter(other => keyOf(other) !== keyOf(row))
  }

  /**
   * A row as the server has it now, if it's still on its page or has moved up by one; the list stays as it is. null: it is
   * elsewhere or gone. Nothing: a page didn't come.
   */
  async function lookUp(row: Item): Promise<Item | null | undefined> {
    const ask = keepQuiet()
    const isRow = (other: Item) => keyOf(other) === keyOf(row)
    const own = Math.floor(items.value.findIndex(isRow) / pageSize) + 1
    for (let number = own; number > 0 && number > own - 2; number--) {
      const answer = await ask(() => load(number))
      if (!answer) return undefined
      const found = answer.items.find(isRow)
      if (found) return found
    }
    return null
  }

  /** Before something is added to the list: the result finds it there. */
  function newRow(isWanted: (row: Item) => boolean) {
    const isNew = newerThan(started.value ? (items.value as { id: number }[]) : undefined)
    return async () => (await load(1))?.items.find(row => isNew(row as { id: number }) && isWanted(row))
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
    change,
    renew,
    show,
    shrink,
    drop,
    lookUp,
    newRow,
  }
}

export type PagedList<Item = unknown> = Omit<ReturnType<typeof usePagedList<Item>>, 'info'>
