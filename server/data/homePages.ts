import { pageOf } from '../answers'
import { regulars, sampleUser, type User } from '../users'
import { checkinsOf, dayText } from './checkins'
import { courseOf } from './courses'
import { levelOf, medalsOf } from './earned'
import { followFigures } from './follows'
import { groupOf } from './groups'
import { notesBy } from './questionNotes'
import { chapterOf, questionOf } from './questions'
import { chapterWith } from './records'
import { doneThisWeek, doneToday } from './studyReport'

/** The top of a person's home page. */
export const homeHead = (person: User) => ({
  info: {
    id: person.id,
    avatar: person.avatar,
    nickname: person.nickname,
    ...levelOf(person),
    group_name: groupOf(person)?.name ?? '',
    ...followFigures(person),
  },
  medals: medalsOf(person)
    .filter(({ star }) => star)
    .map(({ icon }) => icon),
})

export const studyFigures = (user: User) => ({
  today_num: doneToday(user).done,
  week_num: doneThisWeek(user).done,
  study_num: checkinsOf(user).days.size,
})

/** Lessons of the course 202, and what was said about them. */
const lessons = ['水、电解质代谢紊乱', '外科休克', '麻醉护理', '围手术期护理', '外科感染', '损伤病人的护理']

const experiences = [
  '老师把口诀和病例放在一起讲，听完马上做题，正确率一下就上来了。',
  '建议先看讲义再听课，1.5倍速刚刚好。',
  '最后十分钟的总结一定要听，考点全在里面。',
  '第二遍听才发现漏了好多细节，笔记要跟着画图。',
  '夜班间隙听完的，讲得很清楚，不用反复倒回去。',
]

const experiencesOf = (person: User) =>
  Array.from(
    { length: person === sampleUser ? 12 : regulars.includes(person) ? person.id % 5 : 0 },
    (_, i) => {
      const lesson = i % lessons.length
      return {
        content: experiences[(i + person.id) % experiences.length]!,
        create_time: dayText(new Date(), -2 - 3 * i),
        object_name: `第${lesson + 1}讲 ${lessons[lesson]}`,
        chapter_name: courseOf(202)!.title,
        /** a question that the lesson is about */
        object_id: chapterOf(1006)!.questions[lesson]!.id,
        course_id: 202,
        chapter_id: 20201 + lesson,
      }
    },
  )

const questionNotes = (person: User) =>
  notesBy(person).map(({ content, create_time, object_id }) => ({
    content,
    create_time,
    object_name: questionOf(object_id)!.name,
    chapter_name: chapterWith(object_id)?.name ?? '',
    object_id,
  }))

/** What a person has written about questions (`type` 1) or lessons (2). */
export function writtenBy(person: User, fields: Record<string, any>) {
  const { avatar, nickname } = person
  const items = Number(fields.type) === 2 ? experiencesOf(person) : questionNotes(person)
  const page = pageOf(
    items.map(item => ({ ...item, avatar, nickname })),
    fields,
  )
  return { ...page, more: Number(fields.page) < page.total_page ? 1 : 0 }
}
