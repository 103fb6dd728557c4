import { remembered } from '../respond'
import { sampleUser, type User } from '../users'
import { answersOf, type CacheKind } from './answerCache'
import { type Course, mayUse, sharedChapters, triedCourses } from './courses'
import { mockResults } from './mockExams'
import { machinePaper } from './mockPapers'
import { mockPractices } from './mockPractices'
import { type Chapter, chapterOf } from './questions'
import { nextChapter, normalized, percent, resultsOf } from './results'

/** A chapter that holds question sets (here by their ids) or further chapters. */
interface Parent {
  id: number
  name: string
  items: Item[]
}

type Item = Parent | number

const parent = (id: number, name: string, items: Item[]): Parent => ({ id, name, items })

const trees: Record<number, Item[]> = {
  101: [
    1001,
    1002,
    parent(
      1901,
      '内科护理学：循环、呼吸、消化系统疾病病人的护理及常用急救技术（新大纲）',
      [1003, 1004, 1005],
    ),
    parent(1902, '外科、妇产科与儿科护理学', [1006, 1007, 1008]),
    1009,
    1010,
    1012,
    1011,
    parent(1903, '2027年考前押题（考前30天更新）', []),
  ],
  102: [
    parent(2901, '2026年真题', [2001, 2002]),
    parent(2902, '往年真题', [parent(2903, '2025年真题', [2003, 2004]), 2005]),
  ],
  103: [3001, 3002, 3003],
  104: [4001, 4002, parent(4901, '妇产科与儿科', [4003, 4004]), 4005, 4006],
  105: [5001, parent(5901, '内科护理学', [5002, 5003, 5004]), 5005],
  107: [7101, 7102, 7103],
  179: [1791, 1792, 1793],
}

/**
 * How users can use a question set or chapter, by its id, without buying the course. The first number is `try_num`:
 * above 0, they can try some questions. The second is `share_status`: with 1, they can unlock the set by sharing it.
 */
const offers: Record<number, [number, number]> = {
  1001: [2, 0],
  1002: [0, 1],
  1791: [2, 0],
  2901: [2, 0],
  2001: [2, 0],
  3001: [2, 0],
  3002: [0, 1],
  4001: [2, 1],
  4002: [0, 1],
  4003: [2, 0],
  5001: [2, 1],
  5901: [2, 0],
  5002: [2, 0],
  5003: [0, 1],
  5005: [0, 1],
  7101: [2, 0],
}

const idOf = (item: Item) => (typeof item === 'number' ? item : item.id)

const setsOf = (item: Item): Chapter[] =>
  typeof item === 'number' ? [chapterOf(item)!] : item.items.flatMap(setsOf)

const find = (items: Item[], id: number): Parent | undefined => {
  for (const item of items) {
    if (typeof item === 'number') continue
    const found = item.id === id ? item : find(item.items, id)
    if (found) return found
  }
  return undefined
}

/**
 * The top level of a course: question sets, and chapters that contain such sets. `sets`: all question sets in a
 * chapter, on any level below it, or the question set itself.
 */
export const outlineOf = (course: number) =>
  (trees[course] ?? []).map(item => ({
    id: idOf(item),
    name: typeof item === 'number' ? chapterOf(item)!.name : item.name,
    isParent: typeof item !== 'number',
    sets: setsOf(item),
  }))

const setsIn = (course: number) => (trees[course] ?? []).flatMap(setsOf)

export const setCount = (course: number) => setsIn(course).length

export const questionCount = (course: number) =>
  setsIn(course).reduce((sum, { questions }) => sum + questions.length, 0)

/** The question set on which a user has worked last, by course. */
const lastSets = (user: User) =>
  remembered(user, 'last sets', () => new Map(user === sampleUser ? [[101, 1003]] : []))

/** Remembers on which question set a user has worked last. Call this after each answer. */
export function rememberSet(user: User, { id, course_id }: Chapter) {
  lastSets(user).set(course_id, id)
  triedCourses(user).add(course_id)
}

/** Lets a user who has handed in a question set go on with the next one, unless that must be bought first. */
export function moveToNextSet(user: User, chapter: Chapter) {
  const next = nextChapter(chapter)
  const isOpen = next && (mayUse(user, chapter.course_id) || offers[next.id]?.[0])
  rememberSet(user, isOpen ? next : chapter)
}

const kinds = { practise: 'practice', exam: 'examination' } satisfies Record<string, CacheKind>

/** The user's latest answers to a set's questions, whether handed in or not. */
function latestAnswers(user: User, kind: keyof typeof kinds, chapter: Chapter) {
  const given = new Map<number, string>()
  const paper = machinePaper(chapter.id)
  const mocks =
    kind === 'exam'
      ? paper && mockResults(user, paper)
      : mockPractices(user).filter(practice => practice.paper === paper)
  const handedIn = [...resultsOf(user, kind).filter(result => result.chapter === chapter), ...(mocks ?? [])]
  for (const { answers } of handedIn) for (const [id, answer] of answers) given.set(id, answer)
  for (const [id, answer] of Object.entries(answersOf(user, kinds[kind], chapter.set_id) ?? {}))
    given.set(Number(id), String(answer))
  return chapter.questions
    .filter(({ id }) => given.get(id))
    .map(question => ({
      id: question.id,
      right: normalized(question, given.get(question.id)) === question.answer,
    }))
}

/** How many questions of these sets a user has done, and the percentage of right answers. */
export function setFigures(user: User, sets: Chapter[]) {
  const exam_num = sets.reduce((sum, { questions }) => sum + questions.length, 0)
  const practised = sets.flatMap(set => latestAnswers(user, 'practise', set))
  const examined = sets.flatMap(set => latestAnswers(user, 'exam', set))
  const rate = (done: typeof practised) => percent(done.filter(({ right }) => right).length, done.length)
  return {
    exam_num,
    exercise_num: practised.length,
    exercise_rate: rate(practised),
    done_num: examined.length,
    done_rate: rate(examined),
    progress_rate: percent(new Set([...practised, ...examined].map(({ id }) => id)).size, exam_num),
  }
}

/** How many questions of a whole question bank a user has done, and the percentage of right answers. */
export const bankFigures = (user: User, course: number) => setFigures(user, setsIn(course))

/** The top level of a course, or the content of its chapter `parentId`. Undefined if there is no such chapter. */
export function chaptersOf(user: User, course: Course, parentId?: number) {
  const tree = trees[course.id] ?? []
  const items = parentId === undefined ? tree : find(tree, parentId)?.items
  if (!items) return undefined
  const isOwned = mayUse(user, course.id)
  const last = lastSets(user).get(course.id)
  return {
    info: {
      id: course.id,
      title: course.title,
      type: course.type,
      buy_status: isOwned ? 1 : 0,
      chapter_id: last ?? '',
      last_id:
        items.map(item => (setsOf(item).some(({ id }) => id === last) ? idOf(item) : 0)).find(Boolean) ?? '',
    },
    lists: items.map(item => {
      const id = idOf(item)
      const [try_num, share_status] = isOwned ? [0, 0] : (offers[id] ?? [0, 0])
      const isShared = sharedChapters(user).has(id)
      return {
        id,
        name: typeof item === 'number' ? chapterOf(item)!.name : item.name,
        node_type: typeof item === 'number' ? 0 : 1,
        ...setFigures(user, setsOf(item)),
        // Real servers may leave out `lock_status` for open chapters. To let the app be tested with this, the sample
        // server does so for course 102 if the user has it, by its purchase or by a membership.
        ...(!(isOwned && course.id === 102) && { lock_status: isOwned || isShared ? 1 : 0 }),
        try_num,
        share_status,
      }
    }),
  }
}
