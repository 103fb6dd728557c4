import type { CachedAnswers } from '@/modules/questions/questions'
import { $http, apis, recordOf, refused, type ServerAnswer } from '@/request/api'
import { type Fields, shownFailure } from '@/request/core'
import { leftover } from '@/request/leftovers'
import { storedToken } from '@/request/session'
import { after, now, within } from '@/utils/clock'
import { isNumeric, isText, listOf, mapOf, recordWith } from '@/utils/shapes'

/** Where the server keeps the answers of a set. */
export const cachePaths = {
  practice: { keep: apis.cachePractice, del: apis.cachePracticeDel },
  exam: { keep: apis.cacheExamination, del: apis.cacheExaminationDel },
  simulation: { keep: apis.cacheSimulation, del: apis.cacheSimulationDel },
}

export type CacheKind = keyof typeof cachePaths

/** Fields beside the answers that are texts: the candidate's number, room and slot in a mock exam. */
const keptTexts = ['number', 'room', 'play']

export type KeptAnswers = ServerAnswer<{ lists?: CachedAnswers }>

/** What the server keeps of a set; null: nothing. */
function keptIn(res: KeptAnswers): CachedAnswers | null {
  if (res?.code !== 1) return null
  // Read apart: its keys are the ids of questions, and as a field it would be taken for a list.
  return recordOf({ ...res, data: res.data?.lists }, keptTexts) ?? null
}

type SetId = number | string | undefined

interface GivenAnswer {
  exam_id: number | string
  answer: string
}

/** What the device keeps of a set until the server has it. */
interface Unsaved {
  at: number
  answers: GivenAnswer[]
  figures: Fields
  /** As in the keeper. */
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
/** Sets are taken up again after days or weeks. Later, the answers are of an attempt that nobody remembers. */
const keptFor = 30 * 24 * 3600_000

/** How long a restart waits for the deletion, in ms. After that it goes on: the deletion is asked for until it counts. */
const patience = 5000

/** So many answers that had to wait go side by side: other requests need a connection, too. */
const handful = 4

const readFromDevice = (): Record<string, Unsaved> =>
  Object.fromEntries(Object.entries(onDevice.read() ?? {}).filter(([, { at }]) => now() - at < keptFor))

/** An answer on its way, with the figures that went along. */
interface Sending {
  answer: GivenAnswer
  figures: Fields
  reply: Promise<unknown>
}

const noFigures: Fields = {}

const textOf = (value: unknown) => String(value ?? '')

/**
 * The answers of one set on their way to the server. They outlive their page, and what gets lost outlives the app.
 * Requests may arrive late, in another order or never. So an answer counts as kept once its request got a reply and was
 * the only one for its question; else it is sent again.
 * Those of a composed set stay on the device: the server may keep none of such sets.
 */
function openKeeper(kind: CacheKind, chapter_id: SetId, token: string | undefined, composed: SetId) {
  const { keep, del } = cachePaths[kind]
  const staysHere = composed !== undefined
  const name = staysHere ? `${keep} ${chapter_id} composed ${composed}` : `${keep} ${chapter_id}`

  /** The last answer to each question, until the server is sure to have it. */
  const unsaved = new Map<GivenAnswer['exam_id'], GivenAnswer>()
  /** What is kept with the whole set: its clock, its open part. */
  let figures = noFigures
  let lastAnswer: GivenAnswer | undefined
  /** By question and figure: all that the server may hold of this device. Anything else is newer than its answers. */
  const known = new Map<string, Set<string>>()

  const underWay = new Set<Sending>()
  /** Different figures were under way together: the older ones may have arrived last. */
  let figuresMayBeOld = false
  /** Once the user has read of the network, they needn't again on this visit: no answer is lost. */
  const options = { type: 'post' as const, keepalive: true, knownOffline: false }
  /** Rises with each restart: what was asked for before it tells nothing. */
  let attempt = 0
  /** Deletions under way. Until they are through, all that the server keeps is from an attempt that is over. */
  let deletions = 0
  /** The page of the set is closed or covered: by the next visit, the server may have newer answers. */
  let isLeft = false
  /** How often the set was opened. */
  let visits = 0

  /** Whose answers these are is signed out, or somebody else has signed in. */
  const isSignedOut = () => token !== storedToken()
  const requestsFor = ({ exam_id }: GivenAnswer) =>
    [...underWay].filter(({ answer }) => answer.exam_id === exam_id)

  /** What the server didn't name wasn't answered. */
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

  /** What an earlier start of the app, or an earlier session of the same user, has left. */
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
   * `ask`: for what the server keeps; a refusal that it gives means nothing. What differs there from all that it had of
   * this device comes from another one, and is newer than what still waits here.
   */
  async function load(ask: () => Promise<KeptAnswers>): Promise<CachedAnswers | null | undefined> {
    // The server may answer from before those that are confirmed meanwhile.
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
    // Without any network, hundreds of requests in vain would only hold up the next page.
    if (!isLeft && navigator.onLine) sendAll()
    isLeft = true
  }

  /** The network is back. What was left waits for the next visit. */
  function goOn() {
    if (!isLeft) sendNext()
  }

  /** One that waits is tried, and the others follow once the server replies. */
  const sendNext = () => sendOldest(underWay.size + 1)

  /** There may be no later. */
  function sendAll() {
    const out = new Set([...underWay].map(({ answer }) => answer))
    for (const answer of unsaved.values()) if (!out.has(answer)) send(answer)
  }

  /** Until `limit` requests are under way. An answer waits until the one before it was answered or lost. */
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

    // Whatever ends last goes on from here.
    if (deletions || requestsFor(answer).length) return
    const last = unsaved.get(answer.exam_id)
    const hasReply = res?.code !== undefined
    if (last && (last !== answer || !wasAlone)) send(last)
    else if (last) {
      unsaved.delete(answer.exam_id)
      // The others go first now: this one may never be taken.
      if (!hasReply) unsaved.set(answer.exam_id, last)
    }
    // Where others hang, one still follows the other.
    if (hasReply) sendOldest(Math.max(handful, underWay.size + 1))
    if (figuresMayBeOld && !underWay.size) sendFigures()
    if (hasReply) remember()
  }

  /** Figures go with an answer: the last one is sent again. */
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

  /** Asks again and again until there is a reply, at longer and longer intervals. */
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

  /** Questions answered since keep their new answers. */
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
    /** A deletion is under way: what the server still keeps doesn't count any more. */
    get isClearing() {
      return deletions > 0
    },
    /** What the server may not know yet. */
    unsaved: () => (unsaved.size ? asKept(unsaved) : undefined),
  }
}

type AnswerKeeper = ReturnType<typeof openKeeper>

const sets = new Map<string, AnswerKeeper>()

/** The keeper of a set for the signed-in user. `composed`: its own id, if a user composed it. */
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

/** For tests, which open the app again and again. */
export const clearKeepers = () => sets.clear()
