import type { CachedAnswers } from '@/modules/questions/questions'
import { $http, apis, recordOf, refused, type ServerAnswer } from '@/request/api'
import { type Fields, shownFailure } from '@/request/core'
import { leftover } from '@/request/leftovers'
import { storedToken } from '@/request/session'
import { after, now, within } from '@/utils/clock'
import { isNumeric, isText, listOf, mapOf, recordWith } from '@/utils/shapes'

/** For each kind of set: the endpoint that keeps its answers until the next visit, and the one that deletes them. */
export const cachePaths = {
  practice: { keep: apis.cachePractice, del: apis.cachePracticeDel },
  exam: { keep: apis.cacheExamination, del: apis.cacheExaminationDel },
  simulation: { keep: apis.cacheSimulation, del: apis.cacheSimulationDel },
}

export type CacheKind = keyof typeof cachePaths

/** Kept fields that stay texts even if they read like numbers: the candidate's number, room and slot in a mock exam. */
const keptTexts = ['number', 'room', 'play']

export type KeptAnswers = ServerAnswer<{ lists?: CachedAnswers }>

/** The answers that the server keeps for a set; null if it keeps none. */
function keptIn(res: KeptAnswers): CachedAnswers | null {
  if (res?.code !== 1) return null
  // `lists` is a record whose keys are question ids. `recordOf` takes a field of that name for a list, so the record is
  // passed as the data itself.
  return recordOf({ ...res, data: res.data?.lists }, keptTexts) ?? null
}

type SetId = number | string | undefined

interface GivenAnswer {
  exam_id: number | string
  answer: string
}

/** The answers of a set that wait on the device until the server has them. */
interface Unsaved {
  at: number
  answers: GivenAnswer[]
  figures: Fields
  /** See `known` in `openKeeper`. */
  known: Record<string, string[]>
}

const onDevice = leftover<Record<string, Unsaved>>(
  'unsavedAnswers',
  mapOf(
    recordWith<Unsaved>({
      at: isNumeric,
      answers: listOf(recordWith<GivenAnswer>({ exam_id: isNumeric, answer: isText })),
      figures: recordWith(),
      known: mapOf(listOf(isText)),
    }),
  ),
)
/**
 * How long answers wait on the device. Candidates go on with a set after days or weeks, but after a month they no
 * longer remember the attempt.
 */
const keptFor = 30 * 24 * 3600_000

/**
 * How long a restart waits for the server to delete the old answers, in ms. After that the user can begin, and the
 * deletion is repeated in the background.
 */
const patience = 5000

/** How many waiting answers may be sent at once. With more, other requests would get no connection. */
const handful = 4

const readFromDevice = (): Record<string, Unsaved> =>
  Object.fromEntries(Object.entries(onDevice.read() ?? {}).filter(([, { at }]) => now() - at < keptFor))

/** A request that is under way, with the user's answer and the figures that it sends. */
interface Sending {
  answer: GivenAnswer
  figures: Fields
  reply: Promise<unknown>
}

const noFigures: Fields = {}

const textOf = (value: unknown) => String(value ?? '')

/**
 * Brings the answers of one set to the server. It goes on after the page is closed, and answers that got lost wait on
 * the device until the set is opened again.
 * Requests may arrive late, in another order or never. So an answer counts as saved only if its request got a reply and
 * no other request for the same question was under way. Otherwise it is sent again.
 * Answers to a set that the user composed stay on the device, because the server may not keep them.
 */
function openKeeper(kind: CacheKind, chapter_id: SetId, token: string | undefined, composed: SetId) {
  const { keep, del } = cachePaths[kind]
  const staysHere = composed !== undefined
  const name = staysHere ? `${keep} ${chapter_id} composed ${composed}` : `${keep} ${chapter_id}`

  /** The last answer to each question, until it is certain that the server has it. */
  const unsaved = new Map<GivenAnswer['exam_id'], GivenAnswer>()
  /** Values kept for the whole set, like the time spent and the part of the exam that is open. */
  let figures = noFigures
  let lastAnswer: GivenAnswer | undefined
  /**
   * For each question and figure, all values that the server may have from this device. If the server sends another
   * value, it comes from another device and is newer.
   */
  const known = new Map<string, Set<string>>()

  const underWay = new Set<Sending>()
  /** Requests with different figures were under way at the same time, so the older figures may have arrived last. */
  let figuresMayBeOld = false
  /**
   * `knownOffline` becomes true once the user has read the dialog about the network. On this visit it isn't shown
   * again, because no answer gets lost.
   */
  const options = { type: 'post' as const, keepalive: true, knownOffline: false }
  /** The number of restarts. A reply to a request from before a restart is ignored. */
  let attempt = 0
  /** The number of deletions under way. Until they are done, the server still keeps answers of the last attempt. */
  let deletions = 0
  /**
   * The page of the set is closed or covered. Waiting answers are then sent at the next visit, because by then the
   * server may have newer ones from another device.
   */
  let isLeft = false
  /** How often the set was opened. */
  let visits = 0

  /** The user who gave these answers has signed out, or somebody else has signed in. */
  const isSignedOut = () => token !== storedToken()
  const requestsFor = ({ exam_id }: GivenAnswer) =>
    [...underWay].filter(({ answer }) => answer.exam_id === exam_id)

  /** If the server doesn't mention a question, it has no answer to that question, which counts as the empty text. */
  const knownOf = (key: number | string) => known.get(String(key)) ?? new Set([''])

  const learn = (key: number | string, values: Iterable<string>) =>
    known.set(String(key), new Set([...(known.get(String(key)) ?? []), ...values]))

  function remember() {
    if (isSignedOut()) return
    const { [name]: mine, ...others } = readFromDevice()
    const answers = [...unsaved.values()]
    const keys = [...unsaved.keys(), ...Object.keys(figures)]
    if (answers.length) {
      const values = Object.fromEntries(keys.map(key => [key, [...knownOf(key)]]))
      onDevice.store({ ...others, [name]: { at: now(), answers, figures, known: values } })
    } else if (mine) onDevice.store(others)
  }

  /** Takes over waiting answers from an earlier start of the app, or from an earlier session of the same user. */
  function recall() {
    const left = readFromDevice()[name]
    if (!left) return
    if (!unsaved.size) figures = left.figures
    takeBack(left.answers)
    for (const [key, values] of Object.entries(left.known)) learn(key, values)
  }

  function save(answer: GivenAnswer, withFigures = noFigures) {
    recall()
    isLeft = false
    lastAnswer = answer
    figures = withFigures
    unsaved.set(answer.exam_id, answer)
    for (const [key, value] of [[answer.exam_id, answer.answer], ...Object.entries(figures)])
      learn(key, [...knownOf(key), textOf(value)])
    remember()
    sendNext()
  }

  /**
   * Loads the answers of the set. `ask` requests those that the server keeps. If the server refuses, the answers on the
   * device stay. If it sends a value that this device never sent, the user has answered on another device since. That
   * value then replaces the answer that waits here.
   */
  async function load(ask: () => Promise<KeptAnswers>): Promise<CachedAnswers | null | undefined> {
    // Answers that are saved while the reply is on its way may be missing in it, so they are noted beforehand.
    const before = [...unsaved]
    options.knownOffline = false
    const asked = attempt
    const answer = deletions ? {} : await ask()
    if (!answer) return undefined
    const res = asked === attempt ? answer : {}
    recall()
    const kept = keptIn(res)
    const waiting = new Map([...before, ...unsaved])
    const isTold = res.code === 1 && !staysHere
    const isNewer = (key: number | string) => isTold && !knownOf(key).has(textOf(kept?.[key]))

    const names = Object.keys(figures)
    if (names.some(isNewer)) figures = Object.fromEntries(names.map(key => [key, kept?.[key]]))
    for (const key of [...waiting.keys()].filter(isNewer)) {
      waiting.delete(key)
      unsaved.delete(key)
    }
    if (isTold && !waiting.size && !underWay.size) known.clear()
    for (const [key, value] of Object.entries(kept ?? {})) learn(key, [textOf(value)])

    isLeft = false
    visits++
    remember()
    sendNext()
    return waiting.size ? { ...kept, ...asKept(waiting) } : kept
  }

  const asKept = (answers: typeof unsaved): CachedAnswers => ({
    ...(figures as CachedAnswers),
    ...Object.fromEntries([...answers.values()].map(({ exam_id, answer }) => [exam_id, answer])),
  })

  function leave() {
    // Without a network, hundreds of failing requests would only hold up the next page.
    if (!isLeft && navigator.onLine) sendAll()
    isLeft = true
  }

  /** The network is back. If the page was left, its answers wait for the next visit. */
  function goOn() {
    if (!isLeft) sendNext()
  }

  /** Sends one waiting answer. Once the server replies, the others follow. */
  const sendNext = () => sendOldest(underWay.size + 1)

  /** Sends all waiting answers at once: the app may be closed in a moment. */
  function sendAll() {
    const out = new Set([...underWay].map(({ answer }) => answer))
    for (const answer of unsaved.values()) if (!out.has(answer)) send(answer)
  }

  /** Sends waiting answers until `limit` requests are under way. Questions with a request under way are skipped. */
  function sendOldest(limit: number) {
    for (const answer of unsaved.values()) {
      if (deletions || underWay.size >= limit) return
      if (!requestsFor(answer).length) send(answer)
    }
  }

  async function send(answer: GivenAnswer) {
    if (staysHere || isSignedOut()) return
    const wasAlone = !requestsFor(answer).length && !deletions
    figuresMayBeOld = [...underWay].some(other => figuresMayBeOld || other.figures !== figures)

    const reply = $http(keep, { ...figures, chapter_id, ...answer }, options)
    const request = { answer, figures, reply }
    underWay.add(request)
    const res = await reply
    underWay.delete(request)
    options.knownOffline ||= !!shownFailure()

    // If other requests for this question are still under way, the last one to end does the rest. During a deletion,
    // `clear` does it.
    if (deletions || requestsFor(answer).length) return
    const last = unsaved.get(answer.exam_id)
    const hasReply = res?.code !== undefined
    if (last && (last !== answer || !wasAlone)) send(last)
    else if (last) {
      unsaved.delete(answer.exam_id)
      // Moves this answer behind the others, because the server may never accept it.
      if (!hasReply) unsaved.set(answer.exam_id, last)
    }
    // Starts at least one more request, even if many hang, so that the waiting answers still go out one by one.
    if (hasReply) sendOldest(Math.max(handful, underWay.size + 1))
    if (figuresMayBeOld && !underWay.size) sendFigures()
    if (hasReply) remember()
  }

  /** Figures can only be sent along with an answer, so the last answer is sent again. */
  function sendFigures() {
    if (!lastAnswer) return
    unsaved.set(lastAnswer.exam_id, lastAnswer)
    send(lastAnswer)
  }

  /**
   * Deletes all answers of the set; false if the server refuses. Answers that are still under way may arrive after the
   * deletion. So it is repeated once they have ended, but the user needn't wait for that.
   * `set`: the id for the deletion, if it isn't the set's own. `quiet`: the user isn't told of a refusal.
   */
  async function clear({ set = chapter_id, quiet = false } = {}): Promise<boolean> {
    const dropped = [...unsaved.values()]
    const late = [...underWay].map(({ reply }) => reply)
    unsaved.clear()
    remember()
    for (const values of known.values()) values.add('')
    attempt++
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
      sendNext()
    }
    finish()
    return !refused(await within(patience, deletion))
  }

  /** Repeats the deletion, at longer and longer intervals, until the server replies. */
  async function deleteKept(set: SetId, quiet: boolean, pause = 1000): Promise<ServerAnswer<unknown>> {
    if (staysHere || isSignedOut()) return undefined
    const res = await $http(
      del,
      { chapter_id: set },
      { type: 'post', keepalive: true, knownOffline: true, quiet },
    )
    if (res) return res
    await new Promise<void>(resolve => after(pause, resolve))
    return deleteKept(set, true, 2 * pause)
  }

  /** Puts answers back among the waiting ones. Questions that were answered again since keep their new answers. */
  function takeBack(answers: GivenAnswer[]) {
    for (const answer of answers) if (!unsaved.has(answer.exam_id)) unsaved.set(answer.exam_id, answer)
  }

  return {
    save,
    load,
    leave,
    goOn,
    sendAll,
    clear,
    get visits() {
      return visits
    },
    /** A deletion is under way: the answers that the server still keeps don't count any more. */
    get isClearing() {
      return deletions > 0
    },
    /** The answers that the server may not have yet. */
    unsaved: () => (unsaved.size ? asKept(unsaved) : undefined),
  }
}

type AnswerKeeper = ReturnType<typeof openKeeper>

const sets = new Map<string, AnswerKeeper>()

/** The keeper of a set for the signed-in user. `composed`: the set's own id, if the user composed it. */
export function keeperOf(kind: CacheKind, set: SetId, composed?: SetId): AnswerKeeper {
  const token = storedToken()
  const key = `${token} ${kind} ${set} ${composed}`
  const keeper = sets.get(key) ?? openKeeper(kind, set, token, composed)
  sets.set(key, keeper)
  return keeper
}

addEventListener('pagehide', () => {
  for (const keeper of sets.values()) keeper.leave()
})

addEventListener('online', () => {
  for (const keeper of sets.values()) keeper.goOn()
})

/** For tests: forgets all keepers, as a new start of the app does. */
export const clearKeepers = () => sets.clear()
