/*
 * Serves a campaign that opens a video and a quiz on the same subject each day, and also gives
 * away courses. Lessons aren't stored: `lessonsOf` works them out from `types` and `sections`, and
 * `lessonOf` finds them again by the id in a request. A page loads the list, opens a video or a
 * quiz, and then reports the lesson as complete. Finished lessons and claimed rewards are kept for
 * each user as sets of ids.
 */
import { campaignShare } from '../../data/campaignOffers'
import { courseOf, giveCourse } from '../../data/courses'
import { campaignDays, today } from '../../data/dates'
import { questionOf } from '../../data/questions'
import { picture, qrPicture } from '../../pictures'
import { answer, refuse, remembered, success } from '../../respond'
import { sampleUser, type User } from '../../users'

/**
 * `type` becomes the thousands digit of the lesson ids. Changing it would also change the ids
 * under which users' progress is kept.
 */
const types = [
  { type: 2, title: '护士资格' },
  { type: 3, title: '初级护师' },
  { type: 4, title: '主管护师' },
]

/** One section for each day of the campaign. */
const sections = [
  { name: '循环系统：心肌梗死与心力衰竭', course: 212, questions: [1, 2, 3] },
  { name: '呼吸系统：慢阻肺与哮喘', course: 213, questions: [9, 11] },
  { name: '消化系统：溃疡病与肝性脑病', course: 214, questions: [16, 17, 18] },
  { name: '外科护理：烧伤与急腹症', course: 202, questions: [32, 33, 34] },
  { name: '妇产科护理：产后出血', course: 219, questions: [39, 40] },
]
/**
 * The 2 puts the server's start on the third of the five days, so three sections are open at first
 * and two are still locked.
 */
const lessonDays = campaignDays(sections.length, 2)

interface Lesson {
  id: number
  section: (typeof sections)[number]
  /** The day on which the lesson opens ("YYYY-MM-DD"). */
  opens: string
  isQuiz: boolean
}

/** The lessons for one exam. Their ids begin with the exam's number, like 2101 and 2102 for nurses (exam 2). */
const lessonsOf = (type: number): Lesson[] =>
  sections.flatMap((section, i) =>
    [false, true].map((isQuiz, j) => ({
      id: 1000 * type + 100 + 2 * i + j + 1,
      section,
      opens: lessonDays()[i]!,
      isQuiz,
    })),
  )

/**
 * Dates written as "YYYY-MM-DD" sort as text in the order of time, so comparing strings is enough.
 * A lesson stays open after its day.
 */
const isOpen = ({ opens }: Lesson) => opens <= today()

/**
 * Searching all exams at once is unambiguous, because each has ten lessons, numbered 101 to 110
 * after the thousands digit. The second day's quiz for exam 3 is 3000 + 100 + 2 + 1 + 1 = 3104.
 */
const lessonOf = (id: unknown) =>
  types.flatMap(({ type }) => lessonsOf(type)).find(lesson => lesson.id === Number(id))

const learnedBy = (user: User) =>
  remembered(user, 'daily lessons', () => new Set(user === sampleUser ? [2101] : []))

/** The second day's quiz is refused when a user first hands it in, so that testers see the page's error message. */
const refusedOnce = (user: User) => remembered(user, 'refused quiz', () => new Set([2104]))

const openLesson = (id: unknown, isQuiz: boolean) => {
  const lesson = lessonOf(id)
  // For an unknown id, `lesson?.isQuiz` is undefined, which equals neither true nor false, so
  // `isOpen` only ever gets a real lesson. The same comparison turns away a quiz id sent to the
  // video request.
  return lesson?.isQuiz === isQuiz && isOpen(lesson) ? lesson : undefined
}

const locked = refuse('课程还没有解锁')

answer('act/dragon/index', ({ user, fields }) => {
  // An unknown or missing exam falls back to the first one, and the answer's `type` tells the page
  // which exam it got.
  const { type } = types.find(({ type }) => type === Number(fields.type)) ?? types[0]!
  const lessons = lessonsOf(type)
  return success({
    types,
    type,
    lists: sections.map((section, i) => ({
      icon: picture('avatar', `${i + 1}`),
      name: `第${i + 1}天 ${section.name}`,
      children: lessons
        .filter(lesson => lesson.section === section)
        .map(lesson => ({
          id: lesson.id,
          status: learnedBy(user).has(lesson.id) ? 1 : 0,
          can_status: isOpen(lesson) ? 1 : 0,
          section_name: lesson.opens,
          share_status: 0,
        })),
      image: picture('film', courseOf(section.course)!.title.replace(' ', '\n')),
      image_id: section.course,
    })),
    share: {
      ...campaignShare(user, '每天解锁一课'),
      top_img: picture('banner', '每天解锁一课\n名师精讲免费听', 'red'),
      back_img: picture('banner', '坚持五天\n拿下五大系统', 'red'),
      text: '每天零点解锁新课，听完精讲记得做测试题，坚持学完还能领取备考奖励',
      er_code: qrPicture('https://example.com/daily-lessons'),
    },
  })
})

answer('act/dragon/video', ({ fields }) =>
  openLesson(fields.id, false)
    ? success({ info: { video_url: '/files/media/lesson.webm', cover_img: '' } })
    : locked,
)

answer('act/dragon/exams', ({ fields }) => {
  const lesson = openLesson(fields.id, true)
  if (!lesson) return locked
  const { section } = lesson
  return success({
    info: {
      id: lesson.id,
      tid: 1,
      name: section.name,
      title: `${section.name}，你能答对几题？`,
      subtitle: '每天解锁一课，名师精讲免费听',
      icon: '/static/main/mryl2.jpg',
    },
    lists: section.questions.map(id => {
      // There is no fallback here, so each id listed in `sections` must belong to an existing
      // question. Options are cut down to name and text, but the right answer and its explanation
      // are sent along.
      const { name, option, answer, analyze, iv_type, img_video } = questionOf(id)!
      return {
        name,
        iv_type,
        img_video,
        option: option.map(({ name, text }) => ({ name, text })),
        answer,
        analyze,
      }
    }),
  })
})

answer('act/dragon/complete', ({ user, fields }) => {
  const lesson = lessonOf(fields.id)
  // Videos and quizzes are both reported here, so this checks only the day and doesn't use
  // `openLesson`, which also asks for the kind.
  if (!lesson || !isOpen(lesson)) return locked
  // `delete` returns true only while the id is still in the set. The first report of 2104 is
  // therefore refused and removes it, and the second goes through. This has to happen before the
  // lesson is added, or the refused quiz would count as learned.
  if (refusedOnce(user).delete(lesson.id)) return refuse('提交的人太多，请稍后再试')
  learnedBy(user).add(lesson.id)
  return success()
})

/**
 * `course` is what a claim gives the user. The list sent to the page leaves it out.
 */
const rewards = [
  { id: 21, name: '基础护理学 精讲课', receive_num: 1204, course: 211 },
  { id: 22, name: '血液系统 精讲课', receive_num: 860, course: 216 },
  { id: 23, name: '护士资格考试 备考公开课', receive_num: 3391, course: 1674 },
]
const rewardsOf = (user: User) =>
  remembered(user, 'daily lesson rewards', () => new Set(user === sampleUser ? [21] : []))

answer('act/dragon/receive', ({ user }) =>
  success({
    lists: rewards.map(({ id, name, receive_num }) => ({
      id,
      name,
      receive_num,
      icon: picture('goods', name),
      status: rewardsOf(user).has(id) ? 1 : 0,
    })),
    share: campaignShare(user, '每天解锁一课，名师精讲免费听'),
  }),
)

answer('act/dragon/receive_action', ({ user, fields }) => {
  const reward = rewards.find(({ id }) => id === Number(fields.id))
  if (!reward) return refuse('奖励不存在')
  if (rewardsOf(user).has(reward.id)) return refuse('您已领取过了')
  // This entry makes the check above refuse a second claim of the same reward.
  rewardsOf(user).add(reward.id)
  giveCourse(user, reward.course)
  return success(null, '领取成功')
})
