/*
 * Serves the start page, the choice of a subject and the printing of question sets.
 * `index/basic_action` stores the chosen subject on the user, and `index/index` reads it from
 * there for its figures and id. The two printing handlers share `printed`, which finds the set and
 * lays out its questions, and differ only in what they add to each question.
 */
import { campaignLink } from '../data/campaign'
import { practiceFigures } from '../data/doneQuestions'
import { explainOf } from '../data/doubts'
import { homeCourses, homeGoods, homeOf, homeVideos, subjectFigures } from '../data/home'
import { olderHome } from '../data/olderHome'
import { composedSet, questionsOf } from '../data/questionSets'
import type { Question } from '../data/questions'
import { subjectGroups, subjectOf } from '../data/subjects'
import { picture } from '../pictures'
import { answer, type Call, type Envelope, refuse, success } from '../respond'

answer(
  'index/basic_list',
  ({ user }) =>
    success({
      lists: subjectGroups.map(({ items, ...group }) => ({
        ...group,
        children: items.map(({ id, title }) => {
          // The figures are asked for per subject, so the list shows progress in subjects other
          // than the chosen one too.
          const { done_num, correct_rate } = practiceFigures(user, id)
          return { id, title, done_num, correct_rate }
        }),
      })),
    }),
  'user',
)

answer(
  'index/basic_action',
  ({ fields, user }) => {
    const subject = subjectOf(Number(fields.id))
    if (!subject) return refuse('科目不存在')
    // Takes the id of the subject that was found, not the text from the request, so an unknown id
    // can't end up on the user.
    user.subject = subject.id
    return success()
  },
  'user',
)

/** The path of a picture, without `/files`: the app puts the address of the picture host before it. */
const uploaded = (text: string) => picture('banner', text).replace('/files', '')

// The parts of `olderHome` are spread first, so a key of the same name further down replaces them.
// Only the banners of type 1 go through `uploaded`; the one of type 5 keeps `/files` in its path.
answer(
  'index/index',
  ({ user, request }) =>
    success({
      ...olderHome(user),
      info: {
        ...subjectFigures(user),
        id: subjectOf(user.subject)?.id ?? '',
        msg: homeOf(user).msg ?? '',
      },
      banner: [
        { type: 1, image: uploaded('欢迎来到岚川'), url: '' },
        { type: 1, image: uploaded('免费专区\n每天上新'), url: '/pages/free/free' },
        {
          type: 5,
          image: picture('banner', '考前30天冲刺营\n每天一讲，名师带你过重点'),
          url: campaignLink(request),
        },
      ],
      courses: homeCourses(user),
      goods: homeGoods(user),
      videos: homeVideos(user),
    }),
  'guest',
)

/**
 * Sends a question set that the user has put together, for printing. `written` returns what is printed of each question
 * besides its text and options, like the right answer.
 */
const printed =
  (written: (question: Question) => object) =>
  ({ fields, user }: Call): Envelope => {
    const set = composedSet(user, fields.id)
    if (!set) return refuse('组题库不存在')
    const questions = questionsOf(set)
    // The added fields are spread last, so `written` must not return `name` or `option` unless it
    // means to replace them.
    return success({
      info: { name: set.name, exam_num: questions.length },
      lists: questions.map(question => ({
        name: question.name,
        option: question.option,
        ...written(question),
      })),
    })
  }

// Adds nothing, so the sheet has only questions and options and can be used for practice.
answer(
  'index/doubt',
  printed(() => ({})),
)
answer(
  'index/doubt_explain',
  printed(({ id, answer, analyze }) => ({ answer, analyze, explain: explainOf(id) })),
)
