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

type SetId = number | string | undefined

interface GivenAnswer {
  exam_id: number | string
  answer: string
}

/** What the device keeps of the set that was answered last, until the server has it. */
interface Unsaved {
  of: string
  at: number
  savings: GivenAnswer[]
  figures: Fields
}

const deviceKey = 'unsavedAnswers'
/** Later, another device may know better. */
const keptFor = 24 * 3600_000

/** How long a restart waits for the deletion, in ms. After that it goes on: the deletion is asked for until it counts. */
const patience = 5000

function readFromDevice(name: string): Unsaved | undefined {
  const left = storage.get<Unsaved>(deviceKey)
  return left?.of === name && now() - left.at < keptFor ? left : undefined
}

function keepOnDevice(name: string, answers: GivenAnswer[], figures: Fields) {
  if (answers.length)
    storage.set(deviceKey, { of: name, at: now(), savings: answers, figures } satisfies Unsaved)
  else if (storage.get<Unsaved>(deviceKey)?.of === name) storage.remove(deviceKey)
}

/** An answer on its way, with the figures that went along. */
interface Sending {
  answer: GivenAnswer
  figures: Fields
  reply: Promise<unknown>
}

const noFigures: Fields = {}

/**
 * The answers of one set on their way to the server. They outlive their page, and what gets lost outlives the app.
 * Requests may arrive late, in another order or never. So an answer counts as kept once its request got a reply and was
 * the only one for its question; else it is sent again.
 */
function openKeeper(kind: CacheKind, chapter_id: SetId, token: string | undefined) {
  const { keep, del } = cachePaths[kind]
  const name = `${keep} ${chapter_id}`
  const left = readFromDevice(name)

  /** The last answer to each question, until the server is sure to have it. */
  const unsaved = new Map(left?.savings.map(answer => [answer.exam_id, answer]))
  /** What is kept with the whole set: its clock, its open part. */
  let figures = left?.figures ?? noFigures
  let lastAnswer: GivenAnswer | undefined

  const underWay = new Set<Sending>()
  /** Different figures were under way together: the older ones may have arrived last. */
  let figuresMayBeOld = false
  /** The last request got no reply, and the user was told. */
  let isOffline = false
  /** Those under way. Until they are through, all that the server keeps is from an attempt that is over. */
  let deletions = 0

  /** Whose answers these are is signed out, or somebody else has signed in. */
  const isSignedOut = () => token !== storedToken()
  const requestsFor = ({ exam_id }: GivenAnswer) =>
    [...underWay].filter(({ answer }) => answer.exam_id === exam_id)
  const remember = () => keepOnDevice(name, [...unsaved.values()], figures)

  function save(answer: GivenAnswer, withFigures = noFigures) {
    lastAnswer = answer
    figures = withFigures
    unsaved.set(answer.exam_id, answer)
    remember()
    sendAll()
  }

  /** An answer waits until the one before it was answered or lost; `atOnce`: there may be no later. */
  function sendAll({ atOnce = false } = {}) {
    for (const answer of unsaved.values()) {
      const earlier = requestsFor(answer)
      const isOut = earlier.some(request => request.answer === answer)
      if (atOnce ? !isOut : !earlier.length && !deletions) send(answer)
    }
  }

  async function send(answer: GivenAnswer) {
    if (isSignedOut()) return
    const wasAlone = !requestsFor(answer).length && !deletions
    figuresMayBeOld = [...underWay].some(other => figuresMayBeOld || other.figures !== figures)

    const reply = $http(
      keep,
      { ...figures, chapter_id, ...answer },
      { type: 'post', keepalive: true, knownOffline: isOffline },
    )
    const request = { answer, figures, reply }
    underWay.add(request)
    const res = await reply
    underWay.delete(request)
    isOffline = !res

    // Whatever ends last goes on from here.
    if (deletions || requestsFor(answer).length) return
    const last = unsaved.get(answer.exam_id)
    if (last && (last !== answer || !wasAlone)) send(last)
    else if (res?.code !== undefined) unsaved.delete(answer.exam_id)
    if (figuresMayBeOld && !underWay.size) sendFigures()
    remember()
  }

  /** They go with an answer: the last one is sent again. */
  function sendFigures() {
    if (!lastAnswer) return
    unsaved.set(lastAnswer.exam_id, lastAnswer)
    send(lastAnswer)
  }

  /**
   * Begins anew; false: the server refuses. Requests that arrive there later are deleted, too, but nobody waits for that.
   * `set`: its id, where it is deleted by another. `quiet`: a refusal says nothing to the user.
   */
  async function clear({ set = chapter_id, quiet = false } = {}): Promise<boolean> {
    const dropped = [...unsaved.values()]
    const late = [...underWay].map(({ reply }) => reply)
    unsaved.clear()
    lastAnswer = undefined
    figuresMayBeOld = false
    deletions++
    const deletion = deleteKept(set, quiet)

    async function finish() {
      if (refused(await deletion)) takeBack(dropped)
      else if (late.length) {
        await Promise.all(late)
        await deleteKept(set, true)
      }
      deletions--
      remember()
      sendAll()
    }
    finish()
    return !refused(await within(patience, deletion))
  }

  /** Asks again and again until there is a reply, at longer and longer intervals. */
  async function deleteKept(set: SetId, quiet: boolean, pause = 1000): Promise<Answer<unknown>> {
    if (isSignedOut()) return undefined
    const options = { type: 'post', keepalive: true, knownOffline: true, quiet }
    const res = await $http(del, { chapter_id: set }, options)
    if (res) return res
    await new Promise<void>(resolve => after(pause, resolve))
    return deleteKept(set, true, 2 * pause)
  }

  /** Questions answered since keep their new answers. */
  function takeBack(answers: GivenAnswer[]) {
    for (const answer of answers) if (!unsaved.has(answer.exam_id)) unsaved.set(answer.exam_id, answer)
  }

  return {
    save,
    sendAll,
    clear,
    /** A deletion is under way: what the server still keeps doesn't count any more. */
    get isClearing() {
      return deletions > 0
    },
    /** What the server may not know yet. */
    unsaved(): CachedAnswers | undefined {
      if (!unsaved.size) return undefined
      const answers = [...unsaved.values()].map(({ exam_id, answer }) => [exam_id, answer])
      return { ...(figures as CachedAnswers), ...Object.fromEntries(answers) }
    },
  }
}

type AnswerKeeper = ReturnType<typeof openKeeper>

const sets = new Map<string, AnswerKeeper>()

/** Those of the signed-in user. */
export function keeperOf(kind: CacheKind, set: SetId): AnswerKeeper {
  const token = storedToken()
  const key = `${token} ${kind} ${set}`
  const keeper = sets.get(key) ?? openKeeper(kind, set, token)
  sets.set(key, keeper)
  return keeper
}

addEventListener('pagehide', () => {
  for (const keeper of sets.values()) keeper.sendAll({ atOnce: true })
})

/** For tests, which open the app again and again. */
export const clearKeepers = () => sets.clear()
