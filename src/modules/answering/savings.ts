import { $http, type Answer, apis, refused } from '@/request/api'
import type { Fields } from '@/request/core'
import { storedToken } from '@/request/session'
import { storage } from '@/runtime/storage'
import { after, now, within } from '@/utils/clock'
import type { CachedAnswers } from './records'

/** Where the server keeps the answers of a set until it is handed in. */
export const cachePaths = {
  practice: { keep: apis.cachePractice, del: apis.cachePracticeDel },
  exam: { keep: apis.cacheExamination, del: apis.cacheExaminationDel },
  simulation: { keep: apis.cacheSimulation, del: apis.cacheSimulationDel },
}

export type CacheKind = keyof typeof cachePaths

interface Saving {
  exam_id: number | string
  answer: string
}

/** What the device keeps of the set that was answered last, until the server has it. */
interface Unsaved {
  of: string
  at: number
  savings: Saving[]
  figures: Fields
}

const deviceKey = 'unsavedAnswers'
/** Later, another device may know better. */
const keptFor = 24 * 3600_000

const noFigures: Fields = {}

/** The answers of one set on their way to the server. They outlive their page, and what gets lost outlives the app. */
function openSavings(kind: CacheKind, chapter_id: number | string | undefined, token: string | undefined) {
  const { keep, del } = cachePaths[kind]
  const name = `${keep} ${chapter_id}`
  const left = storage.get<Unsaved>(deviceKey)
  const own = left?.of === name && now() - left.at < keptFor ? left : undefined

  /** The newest answer to each question, until the server is sure to have it. */
  const unsaved = new Map(own?.savings.map(saving => [saving.exam_id, saving]))
  /** What is kept with the whole set: its clock, its open part. */
  let figures = own?.figures ?? noFigures
  let newest: Saving | undefined
  const underWay = new Map<Promise<unknown>, { saving: Saving; figures: Fields }>()
  /** Older figures may have arrived last. */
  let hasCrossed = false
  /** The last answer got no reply, and the user was told. */
  let isOffline = false
  /** Those under way. Until they are through, all that the server keeps is from an attempt that is over. */
  let deletions = 0

  const rivalsOf = ({ exam_id }: Saving) =>
    [...underWay.values()].filter(({ saving }) => saving.exam_id === exam_id)

  function remember() {
    const savings = [...unsaved.values()]
    if (savings.length) storage.set(deviceKey, { of: name, at: now(), savings, figures } satisfies Unsaved)
    else if (storage.get<Unsaved>(deviceKey)?.of === name) storage.remove(deviceKey)
  }

  function save(saving: Saving, more = noFigures) {
    newest = saving
    figures = more
    unsaved.set(saving.exam_id, saving)
    remember()
    sendAll()
  }

  /** An answer waits until the one before it was answered or lost; `atOnce`: there may be no later. */
  function sendAll({ atOnce = false } = {}) {
    for (const saving of unsaved.values()) {
      const rivals = rivalsOf(saving)
      const mayGo = atOnce ? rivals.every(rival => rival.saving !== saving) : !rivals.length && !deletions
      if (mayGo) send(saving)
    }
  }

  async function send(saving: Saving) {
    // Somebody else has signed in.
    if (token !== storedToken()) return
    /** Nothing older can arrive after it. */
    const isLast = !rivalsOf(saving).length && !deletions
    hasCrossed = [...underWay.values()].some(other => hasCrossed || other.figures !== figures)
    const reply = $http(
      keep,
      { ...figures, chapter_id, ...saving },
      { type: 'post', keepalive: true, knownOffline: isOffline },
    )
    underWay.set(reply, { saving, figures })
    const res = await reply
    underWay.delete(reply)
    isOffline = !res

    if (deletions || rivalsOf(saving).length) return
    const next = unsaved.get(saving.exam_id)
    if (next && (next !== saving || !isLast)) send(next)
    else if (res?.code !== undefined) unsaved.delete(saving.exam_id)
    if (hasCrossed && newest && !underWay.size) {
      unsaved.set(newest.exam_id, newest)
      send(newest)
    }
    remember()
  }

  /** Deletes what is kept, again and again until there is a reply, at longer and longer intervals. */
  async function remove(set: typeof chapter_id, quiet: boolean, pause = 1000): Promise<Answer<unknown>> {
    if (token !== storedToken()) return undefined
    const options = { type: 'post', keepalive: true, knownOffline: true, quiet }
    const res = await $http(del, { chapter_id: set }, options)
    if (res) return res
    await new Promise<void>(resolve => after(pause, resolve))
    return remove(set, true, 2 * pause)
  }

  /**
   * Begins anew; false: the server refuses. What arrives there later is deleted, too, but nobody waits for that.
   * `set`: its id, where it is deleted by another. `quiet`: a refusal says nothing to the user.
   */
  async function clear({ set = chapter_id, quiet = false } = {}): Promise<boolean> {
    const before = [...unsaved]
    const late = [...underWay.keys()]
    unsaved.clear()
    newest = undefined
    hasCrossed = false
    deletions++
    const deletion = remove(set, quiet)

    async function end() {
      const isRefused = refused(await deletion)
      if (isRefused) for (const [id, saving] of before) if (!unsaved.has(id)) unsaved.set(id, saving)
      if (!isRefused && late.length) {
        await Promise.all(late)
        await remove(set, true)
      }
      deletions--
      remember()
      sendAll()
    }
    end()
    return !refused(await within(5000, deletion))
  }

  return {
    save,
    sendAll,
    clear,
    /** What the server keeps is over and done with. */
    get isCleared() {
      return deletions > 0
    },
    /** What the server may not know yet. */
    unsaved: (): CachedAnswers | undefined =>
      unsaved.size
        ? {
            ...(figures as CachedAnswers),
            ...Object.fromEntries([...unsaved.values()].map(({ exam_id, answer }) => [exam_id, answer])),
          }
        : undefined,
  }
}

type Savings = ReturnType<typeof openSavings>

const sets = new Map<string, Savings>()

/** Those of the signed-in user. */
export function savingsOf(kind: CacheKind, set: number | string | undefined): Savings {
  const token = storedToken()
  const key = `${token} ${kind} ${set}`
  const savings = sets.get(key) ?? openSavings(kind, set, token)
  sets.set(key, savings)
  return savings
}

addEventListener('pagehide', () => {
  for (const savings of sets.values()) savings.sendAll({ atOnce: true })
})

/** For tests, which open the app again and again. */
export const clearSavings = () => sets.clear()
