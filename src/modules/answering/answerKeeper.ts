import type { CachedAnswers } from '@/modules/questions/questions'
import { $http, apis, recordOf, refused, type ServerAnswer } from '@/request/api'
import { type Fields, shownFailure } from '@/request/core'
import { leftover } from '@/request/leftovers'
import { storedToken } from '@/request/session'
import { after, now, within } from '@/utils/clock'
import { isNumeric, isText, listOf, mapOf, recordWith } from '@/utils/shapes'

/**
 * For each kind of question set: `keep` is the endpoint that stores the user's answers and returns them when the user
 * opens the set again, and `del` the one that deletes them.
 */
export const cachePaths = {
  practice: { keep: apis.cachePractice, del: apis.cachePracticeDel },
  exam: { keep: apis.cacheExamination, del: apis.cacheExaminationDel },
  simulation: { keep: apis.cacheSimulation, del: apis.cacheSimulationDel },
}

export type CacheKind = keyof typeof cachePaths

/**
 * With the answers to a mock exam, the server stores the candidate's number, exam room and session. `recordOf` must
 * leave these fields as texts, even if they look like numbers.
 */
const keptTexts = ['number', 'room', 'play']

export type KeptAnswers = ServerAnswer<{ lists?: CachedAnswers }>

/** Takes the user's stored answers to a question set from the server's reply. Null if there are none. */
function keptIn(res: KeptAnswers): CachedAnswers | null {
  if (res?.code !== 1) return null
  // Here, `lists` isn't a list, but a record with an answer for each question id. `recordOf` takes a field with such a
  // record for a list. So here, the record isn't in a field, but is itself the data.
  return recordOf({ ...res, data: res.data?.lists }, keptTexts) ?? null
}

type SetId = number | string | undefined

interface GivenAnswer {
  exam_id: number | string
  answer: string
}

/**
 * The user's answers to a question set, as far as the server may not have them yet. They are stored on the device.
 * `at`: when they were stored
 */
interface Unsaved {
  at: number
  answers: GivenAnswer[]
  figures: Fields
  /**
   * For each question id and each name in `figures`: all values that this device has sent to the server or got from it.
   * Any other value on the server is newer, and comes from another device.
   */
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
 * How long the device keeps answers that the server may not have yet. Users may go on with a question set after days or
 * weeks, but hardly after a month.
 */
const keptFor = 30 * 24 * 3600_000

/**
 * When the user starts a set over, the server has to delete the old answers. The user waits for that, but no longer
 * than this, in ms. After that, the deletion goes on in the background.
 */
const patience = 5000

/**
 * How many unsaved answers may be sent at the same time. Browsers open only a few connections to a server, and other
 * requests need some of them.
 */
const handful = 4

const readFromDevice = (): Record<string, Unsaved> =>
  Object.fromEntries(Object.entries(onDevice.read() ?? {}).filter(([, { at }]) => now() - at < keptFor))

/** A request under way. It sends one answer of the user and some figures about the whole set, like the time spent. */
interface Sending {
  answer: GivenAnswer
  figures: Fields
  reply: Promise<unknown>
}

const noFigures: Fields = {}

const textOf = (value: unknown) => String(value ?? '')

/**
 * Sends the user's answers to the server, for one question set. This goes on after the page is closed. Answers that got
 * lost on the way are kept on the device until the set is opened again.
 * Requests may arrive late, in another order or never. So an answer counts as saved only if its request got a reply and
 * no other request for the same question was under way. Otherwise the answer is sent again.
 * If the set was put together by or for the user (`composed`), the answers are kept only on the device, because the
 * server may not store them.
 */
function openKeeper(kind: CacheKind, chapter_id: SetId, token: string | undefined, composed: SetId) {
  const { keep, del } = cachePaths[kind]
  const staysHere = composed !== undefined
  const name = staysHere ? `${keep} ${chapter_id} composed ${composed}` : `${keep} ${chapter_id}`

  /** The user's last answer to each question, until it is certain that the server has saved or refused it. */
  const unsaved = new Map<GivenAnswer['exam_id'], GivenAnswer>()
  /** For each time that `load` is running: the answers that were unsaved when it began, or were given since. */
  const loads = new Set<typeof unsaved>()
  /**
   * Values that belong to the whole set, not to a question, like the time spent. They are sent along with each answer.
   */
  let figures = noFigures
  let lastAnswer: GivenAnswer | undefined
  /**
   * All values that this device has sent to the server or got from it: the answers to each question, by its id, and the
   * `figures` of the whole set, by their names. If the server later has any other value, that value comes from another
   * device and is newer.
   */
  const known = new Map<string, Set<string>>()

  const underWay = new Set<Sending>()
  /**
   * Whether the server may have old values of `figures`, like the time spent on the set. That happens if requests with
   * different values were under way at the same time, and the older request arrived last.
   */
  let figuresMayBeOld = false
  /**
   * `knownOffline` becomes true once a dialog has told the user that the network fails. Until they open the set again
   * or start it over, no further dialog appears when an answer can't be sent, because it is sent again later anyway.
   */
  const options = { type: 'post' as const, keepalive: true, knownOffline: false }
  /**
   * How often the set's answers were deleted. Answers that were requested from the server before a deletion are
   * ignored.
   */
  let attempt = 0
  /**
   * How many requests are under way that delete the set's answers on the server. Until they end, the server may still
   * have answers from the user's last attempt.
   */
  let deletions = 0
  /**
   * Whether the user has closed the page of the set, or opened another page over it. If the network fails then, unsaved
   * answers wait until the user opens the set again or answers a question there. If they were sent earlier, they could
   * replace newer answers that the user has given on another device.
   */
  let isLeft = false
  /** How often the user's answers to this set were loaded. */
  let visits = 0

  /** Whether the user who gave these answers has signed out since. Somebody else may have signed in. */
  const isSignedOut = () => token !== storedToken()
  const requestsFor = ({ exam_id }: GivenAnswer) =>
    [...underWay].filter(({ answer }) => answer.exam_id === exam_id)

  /**
   * All values that this device has sent to the server, or got from it, for one question or for one of the `figures`,
   * like the time spent. If there are none, the server had no value, which counts as an empty text.
   */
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

  /**
   * Reads unsaved answers from the device. The user gave them before the app was closed, or before they signed in
   * again.
   */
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
    for (const answers of [unsaved, ...loads]) answers.set(answer.exam_id, answer)
    for (const [key, value] of [[answer.exam_id, answer.answer], ...Object.entries(figures)])
      learn(key, [...knownOf(key), textOf(value)])
    remember()
    sendNext()
  }

  /**
   * Loads the user's answers to the set: those that the server has, requested by `ask`, and the unsaved ones on this
   * device. If a question has both, the unsaved answer counts, unless the server's answer comes from another device:
   * then that one passes for the newer answer. It comes from another device if this one has neither sent nor received
   * it (see `known`). If the server refuses the request, the unsaved answers stay.
   */
  async function load(ask: () => Promise<KeptAnswers>): Promise<CachedAnswers | null | undefined> {
    // While `ask` loads the answers that the server has, another request may save some of the unsaved ones there. They
    // may then be missing both in what `ask` returns and in `unsaved`, so they are also collected in `recent`.
    const recent = new Map(unsaved)
    loads.add(recent)
    if (isLeft) options.knownOffline = false
    const asked = attempt
    const answer = deletions ? {} : await ask()
    loads.delete(recent)
    if (!answer) return undefined
    const res = asked === attempt ? answer : {}
    recall()
    const kept = keptIn(res)
    const waiting = new Map([...recent, ...unsaved])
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
    // Each unsaved answer is sent in a request of its own. If the phone is offline, nothing is sent, as hundreds of
    // failing requests would only hold up the next page.
    if (!isLeft && navigator.onLine) sendAll()
    isLeft = true
  }

  /**
   * Call this when the network is back. If the user has left the question set, its unsaved answers are only sent when
   * the user opens it again.
   */
  function goOn() {
    if (!isLeft) sendNext()
  }

  /** Starts a request for one more unsaved answer. Once the server replies to it, the other answers are sent, too. */
  const sendNext = () => sendOldest(underWay.size + 1)

  /**
   * Sends all unsaved answers together, not one by one, because the app may be closed in a moment. Answers that are
   * already being sent are left out.
   */
  function sendAll() {
    const out = new Set([...underWay].map(({ answer }) => answer))
    for (const answer of unsaved.values()) if (!out.has(answer)) send(answer)
  }

  /**
   * Sends unsaved answers until `limit` requests are under way. Skips questions for which a request is already under
   * way.
   */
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

    // If several requests save answers to the same question, it isn't clear which answer reaches the server last. So
    // the code below runs only once the last of these requests has ended. It doesn't run at all while the server
    // deletes the set's answers: `clear` sends the unsaved answers after that.
    if (deletions || requestsFor(answer).length) return
    const last = unsaved.get(answer.exam_id)
    const hasReply = res?.code !== undefined
    if (last && (last !== answer || !wasAlone)) send(last)
    else if (last) {
      unsaved.delete(answer.exam_id)
      // Without a reply from the server, this answer still counts as unsaved. But it moves behind the other unsaved
      // answers, so that these are sent first: the server may never accept this one.
      if (!hasReply) unsaved.set(answer.exam_id, last)
    }
    // Even if many requests hang, at least one more starts here. Otherwise the other unsaved answers would have to wait
    // for these requests.
    if (hasReply) sendOldest(Math.max(handful, underWay.size + 1))
    if (figuresMayBeOld && !underWay.size) sendFigures()
    if (hasReply) remember()
  }

  /**
   * Sends the newest `figures` of the question set, like the time spent. The server takes them only together with the
   * answer to a question, so the user's last answer is sent again.
   */
  function sendFigures() {
    if (!lastAnswer) return
    unsaved.set(lastAnswer.exam_id, lastAnswer)
    send(lastAnswer)
  }

  /**
   * Deletes all answers to the set. Returns false if the server refuses. Answers that are being sent may arrive after
   * the deletion. So it is repeated once their requests have ended, but the user needn't wait for that.
   * `set`: the set's id, if the server expects another one here than for saving answers. `quiet`: no message appears if
   * the server refuses.
   */
  async function clear({ set = chapter_id, quiet = false } = {}): Promise<boolean> {
    const dropped = [...unsaved.values()]
    const late = [...underWay].map(({ reply }) => reply)
    unsaved.clear()
    remember()
    for (const values of known.values()) values.add('')
    attempt++
    options.knownOffline = false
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

  /** Asks the server to delete the answers, again and again at longer and longer intervals, until it replies. */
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

  /** Puts answers back into `unsaved`. If the user has answered a question again since, the new answer stays. */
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
    /** Whether the answers to this set are being deleted. Those that the server still has don't count any more. */
    get isClearing() {
      return deletions > 0
    },
    /** The answers that the server may not have yet. */
    unsaved: () => (unsaved.size ? asKept(unsaved) : undefined),
  }
}

type AnswerKeeper = ReturnType<typeof openKeeper>

const sets = new Map<string, AnswerKeeper>()

/**
 * Returns the object that saves the signed-in user's answers to the questions of a set. `composed` is given only for a
 * set that was put together by or for this user: its answers are kept only on the device.
 */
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

/** For tests: forgets all keepers (the objects that save the user's answers), as a new start of the app does. */
export const clearKeepers = () => sets.clear()
