/*
 * Covers two linked features: questions that users want explained, and question sets that they
 * compose from them. Questions reach a set through the basket, which doubt/wait_compose empties
 * into a new or existing set, or directly through doubt/compose_action, which draws from a list. A
 * set can then be practised, and handing it in stores a result that doubt/exam_fruit reads back by
 * its id. List calls share one route: filter by keyword, cut out a page with listOf, and write the
 * rows. Rows carry the id of the entry as well as that of the question, and the calls differ in
 * which one they expect.
 */
import { clearAnswers } from '../data/answerCache'
import { courseOf, mayUse } from '../data/courses'
import {
  answeredDoubts,
  ask,
  askedBy,
  askers,
  banksOf,
  chaptersHolding,
  type Doubt,
  doubtOn,
  matching,
} from '../data/doubts'
import {
  addSet,
  addTo,
  anySet,
  basketOf,
  type ComposedSet,
  composedSet,
  composedSets,
  type Entry,
  earlierResults,
  handedInSet,
  handInSet,
  questionsOf,
  removeSet,
} from '../data/questionSets'
import { areAnswers, onQuestion } from '../data/questions'
import { accuracyOf, noteWrong, scoreOf, tallyOf } from '../data/results'
import { answer, type Call, type Envelope, morePages, refuse, success } from '../respond'
import type { User } from '../users'

answer(
  'doubt/exam',
  onQuestion((id, { user }) => success(doubtOn(user, id))),
)

answer(
  'doubt/question',
  onQuestion((id, { fields, user }) => {
    const question = String(fields.question ?? '').trim()
    if (!question) return refuse('请输入你的问题')
    // A user can ask about a question once. dl is set when there is already a doubt of theirs on
    // it.
    if (doubtOn(user, id).dl) return refuse('你已经问过这道题了')
    ask(user, id, question)
    return success()
  }),
)

/**
 * An exam question as a row of a list, like the list of questions that the user wants explained. `id` is the id of the
 * row, `exam_id` that of the question itself.
 */
const row = ({ id, question }: Entry) => ({
  id,
  exam_id: question.id,
  name: question.name,
  names: banksOf(question.id).names,
})

/**
 * Rows are written for the current page only, while total counts the items before paging.
 */
function listOf<T>(items: T[], fields: Record<string, any>, written: (item: T) => unknown) {
  const { lists, more } = morePages(items, fields)
  return { lists: lists.map(written), total: items.length, more }
}

const setRow = ({ id, name, entries }: ComposedSet) => ({ id, name, exam_num: entries.length })

/**
 * An empty or missing keyword matches each set, since a text includes the empty text.
 */
const named = (user: User, keyword: unknown) =>
  composedSets(user).filter(({ name }) => name.includes(String(keyword ?? '').trim()))

answer('doubt/mine', ({ fields, user }) =>
  success(listOf(matching(askedBy(user), fields.keyword), fields, row)),
)

answer('doubt/index', ({ fields }) => success(listOf(matching(answeredDoubts, fields.keyword), fields, row)))

answer('doubt/compose', ({ fields, user }) => success(listOf(named(user, fields.keyword), fields, setRow)))

/** Made-up statistics: the percentage of users who chose each option. Most users chose the right options. */
function statistics({ question: { id, answer, option } }: Doubt) {
  // The figures are computed from the question's id, so a question shows the same ones each time
  // it is opened.
  const wrong = option.filter(({ value }) => !answer.split(',').includes(value))
  // Picks the wrong option that is shown as the most common mistake. If no option is wrong, the
  // remainder of a division by 0 is NaN, common is undefined, and error_op is sent empty.
  const common = wrong[id % wrong.length]
  // Gives 58 to 88 in steps of 5. For id 10 with one right option of four: 10 % 7 is 3, so 73
  // chose right and 27 are left. The common mistake gets 14, half of 27 rounded up, and the two
  // others 6 each. Rounding makes the sum 99 here.
  const rate_num = 58 + (id % 7) * 5
  const rest = 100 - rate_num
  const rates = option.map(({ name, value }) => {
    // With several right options, each of them shows the full rate_num. A single wrong option is
    // necessarily the common one, so the division by wrong.length - 1 below isn't reached with 0.
    if (answer.split(',').includes(value)) return { name, rate: rate_num }
    return {
      name,
      rate: value === common?.value ? Math.ceil(rest / 2) : Math.floor(rest / 2 / (wrong.length - 1)),
    }
  })
  return { rate_num, error_op: common?.name ?? '', rates }
}

/**
 * Takes the function that lists the doubts a user may open this way, so an id outside that list is
 * refused even if the doubt exists.
 */
const detail =
  (doubts: (user: User) => Doubt[]) =>
  ({ fields, user }: Call): Envelope => {
    const doubt = doubts(user).find(({ id }) => id === Number(fields.id))
    if (!doubt) return refuse('题目不存在')
    const { question } = doubt
    const { dl, info } = doubtOn(user, question.id)
    // The user's earlier answer is made up: "A" if the question's id is divisible by 3, otherwise
    // none. Question 9 with the answer "B" is thus shown as answered wrongly, while question 10
    // counts as not done and has no error.
    const done_answer = question.id % 3 ? '' : 'A'
    // Compares ids of questions, because the entries of a set have ids of their own.
    const holds = ({ entries }: ComposedSet) => entries.some(entry => entry.question.id === question.id)
    return success({
      info: {
        ...question,
        ...banksOf(question.id),
        // A question without options, whose answer has to be typed, gets the answer as its only option.
        option: question.option.length ? question.option : [{ name: 'A', value: 'A', text: question.answer }],
        done_answer,
        error: done_answer && done_answer !== question.answer ? 1 : 0,
        optselect: 0,
        person_num: askers(question.id).length,
        compose_num: composedSets(user).filter(holds).length,
      },
      dl,
      doubt: info,
      ops: statistics(doubt),
    })
  }

answer('doubt/mine_info', detail(askedBy))
answer(
  'doubt/info',
  detail(() => answeredDoubts),
)

answer(
  'doubt/exam_person',
  onQuestion((id, { fields }) => success(listOf(askers(id), fields, person => person))),
)

answer(
  'doubt/exam_compose',
  onQuestion((id, { fields, user }) => {
    const sets = composedSets(user).filter(({ entries }) =>
      entries.some(({ question }) => question.id === id),
    )
    return success(listOf(sets, fields, setRow))
  }),
)

answer('doubt/wait_num', ({ user }) => success({ info: { num: basketOf(user).entries.length } }))

answer(
  'doubt/wait_action',
  onQuestion((id, { user }) => {
    const basket = basketOf(user)
    // Must be worked out before addTo, after which the question would be found in the basket in
    // any case.
    const isNew = !basket.entries.some(({ question }) => question.id === id)
    addTo(basket, [id])
    return success({ status: isNew }, isNew ? '已添加到待组题' : '')
  }),
)

answer('doubt/wait', ({ fields, user }) =>
  success(listOf(matching(basketOf(user).entries, fields.keyword), fields, row)),
)

/**
 * Removes questions from a set that the user has put together, or from the basket in which they collect questions for
 * one. If one of the questions isn't there, none is removed.
 */
function remove(holder: { entries: Entry[] }, ids: unknown): Envelope {
  // The ids are those of the rows, not of the questions. Anything but an array counts as an empty
  // choice and is refused.
  const wanted = Array.isArray(ids) ? ids.map(Number) : []
  if (!wanted.length) return refuse('请选择')
  if (!wanted.every(wanted => holder.entries.some(({ id }) => id === wanted))) return refuse('题目不存在')
  // Puts a new array in place of the old one, so the holder must be the stored set or basket
  // itself. A reference to the earlier entries array doesn't see the removal.
  holder.entries = holder.entries.filter(({ id }) => !wanted.includes(id))
  return success(null, '删除成功')
}

answer('doubt/wait_del', ({ fields, user }) => remove(basketOf(user), fields.ids))

/**
 * Refuses a name for a question set that the user puts together, if the name is empty, too long or taken by another of
 * the user's sets. `own`: the set that is to be renamed, if it isn't a new one.
 */
function badName(user: User, name: string, own?: ComposedSet) {
  if (!name) return refuse('请输入组题库名称')
  if (name.length > 30) return refuse('名称最多30个字')
  // Gives false if the name is fine and a refusal if it is taken, so callers just test whether the
  // result is truthy. Names are expected to be trimmed already, as the callers do.
  return composedSets(user).some(set => set !== own && set.name === name) && refuse('已有同名的组题库')
}

const noSet = refuse('组题库不存在')

answer('doubt/wait_compose', ({ fields, user }) => {
  const basket = basketOf(user)
  const waiting = basket.entries.map(({ question }) => question.id)
  if (!waiting.length) return refuse('待组题列表是空的')
  // With an id the waiting questions join an existing set, and a name is ignored. Without one a
  // new set is made, which needs a valid name.
  if (fields.id) {
    const set = composedSet(user, fields.id)
    if (!set) return noSet
    addTo(set, waiting)
  } else {
    const name = String(fields.name ?? '').trim()
    const bad = badName(user, name)
    if (bad) return bad
    addSet(user, name, waiting)
  }
  // The basket is emptied last. Each refusal above returns earlier, so the user keeps the
  // collected questions and can try again.
  basket.entries = []
  return success(null, '组题成功')
})

/**
 * Gives each item a random number once and sorts by it, so the comparisons stay consistent during
 * the sort. The result is a new array, and the source keeps its order.
 */
const shuffled = <T>(items: T[]) =>
  items
    .map(item => ({ item, place: Math.random() }))
    .sort((a, b) => a.place - b.place)
    .map(({ item }) => item)

answer('doubt/compose_action', ({ fields, user }) => {
  const name = String(fields.name ?? '').trim()
  const bad = badName(user, name)
  if (bad) return bad
  const count = Number(fields.max_num)
  // Number turns unreadable input into NaN, which isn't an integer and is refused here, as are
  // fractions.
  if (!Number.isInteger(count) || count < 1) return refuse('请输入正确的题目数量')
  if (count > 100) return refuse('一次最多组100道题')
  const source = (Number(fields.type) === 2 ? answeredDoubts : askedBy(user)).map(
    ({ question }) => question.id,
  )
  if (!source.length) return refuse('还没有可以组题的题目')
  // Shuffling comes before the cut. With 40 questions and a count of 10, sort 2 draws from all 40,
  // while otherwise the first 10 are taken. If there are only 5 questions, the set simply gets 5.
  addSet(user, name, (Number(fields.sort) === 2 ? shuffled(source) : source).slice(0, count))
  return success(null, '组题成功')
})

answer('doubt/compose_edit', ({ fields, user }) => {
  const set = composedSet(user, fields.id)
  if (!set) return noSet
  const name = String(fields.name ?? '').trim()
  // The set itself is passed so that saving it under its present name isn't refused as a
  // duplicate.
  const bad = badName(user, name, set)
  if (bad) return bad
  set.name = name
  return success(null, '修改成功')
})

answer('doubt/compose_del', ({ fields, user }) => {
  const set = composedSet(user, fields.id)
  if (!set) return noSet
  removeSet(set)
  return success(null, '删除成功')
})

// Only the user who has put a question set together sees its questions. Other users are offered a course instead.
answer('doubt/compose_info', ({ fields, user }) => {
  // Looks among the sets of all users, unlike composedSet, because a set may be opened by someone
  // other than its owner.
  const set = anySet(fields.id)
  if (!set) return noSet
  if (set.owner === user)
    return success({
      type: 1,
      info: setRow(set),
      ...listOf(matching(set.entries, fields.keyword), fields, row),
    })
  const course = courseOf(set.course_id)
  // Without a course to offer, the answer still succeeds with type 2, but info is null.
  if (!course) return success({ type: 2, info: null, lists: [] })
  const { id, title, cover_img } = course
  return success({
    type: 2,
    info: { id, title, cover_img, buy_status: mayUse(user, id) ? 1 : 0 },
    lists: [],
  })
})

answer('doubt/compose_exam_del', ({ fields, user }) => {
  const set = composedSet(user, fields.id)
  return set ? remove(set, fields.ids) : noSet
})

answer('doubt/exams', ({ fields, user }) => {
  const set = composedSet(user, fields.id)
  if (!set) return noSet
  const { id, chapter_id, name } = set
  return success({ info: { id, chapter_id, name, top_name: '我的组题' }, lists: questionsOf(set) })
})

answer('doubt/exam_action', ({ fields, user }) => {
  const set = composedSet(user, fields.compose_id)
  if (!set) return noSet
  const mode = Number(fields.type)
  const seconds = Number(fields.seconds)
  const { exams } = fields
  if (![1, 2].includes(mode) || !Number.isInteger(seconds) || seconds < 0) return refuse('提交有误')
  // The order matters: areAnswers runs only once exams is known to be an array with something in
  // it. Leaving questions out isn't checked here, whereas an empty list is refused.
  if (!Array.isArray(exams) || !exams.length || !areAnswers(questionsOf(set), exams))
    return refuse('答案有误')
  // Ids are turned into numbers, so that "12" and 12 lead to the same question. The written return
  // type makes each pair a tuple, which the Map constructor needs.
  const answers = new Map(exams.map(({ id, answer }): [number, string] => [Number(id), answer]))
  const result = handInSet(set, { mode, seconds, answers })
  // Saved answers are kept apart by mode, so handing in a practice leaves a half-done examination
  // of the same set alone, and the other way round.
  clearAnswers(user, mode === 1 ? 'practice' : 'examination', set.chapter_id)
  // A wrong question is filed under the first of the chapters that hold it, not under the composed
  // set.
  noteWrong(user, result, question => chaptersHolding(question)[0])
  return success({ examine_id: result.id })
})

answer('doubt/exam_fruit', ({ fields, user }) => {
  const result = handedInSet(user, fields.examine_id)
  if (!result) return refuse('成绩不存在')
  const { set, seconds, submit_time } = result
  return success({
    info: {
      submit_time,
      name: set.name,
      score: scoreOf(result),
      total_score: 100,
      correct_rate: accuracyOf(result),
      exam_seconds: seconds,
      compose_id: set.id,
    },
    lists: tallyOf(result),
    logs: earlierResults(result).map(earlier => ({
      create_time: earlier.submit_time,
      score: scoreOf(earlier),
    })),
  })
})
