import { morePages, pageOf } from '../respond'
import type { User } from '../users'
import { checkinsOf } from './checkins'
import { courseOf } from './courses'
import { doneThisWeek, doneToday } from './doneQuestions'
import { levelOf, medalsOf } from './earned'
import { followFigures } from './follows'
import { groupOf } from './groups'
import { lessonNotes } from './lessonNotes'
import { notesBy } from './questionNotes'
import { chapterOf, questionOf } from './questions'
import { notedIn } from './records'
import { lessonsOf, quizOf } from './videoCourses'

/** The top of a person's profile page: name, level, followers and medals. */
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

/**
 * On another person's page, each note on a lesson leads to a question. The lessons of the surgery course have no
 * questions of their own, so each of them gets one of these.
 */
const surgery = chapterOf(1006)!.questions

/**
 * A person's notes on lessons. Each note can lead to a question from its lesson, so notes on lessons without questions
 * are left out.
 */
const experiencesOf = (person: User) =>
  [202, 204]
    .flatMap(course_id =>
      lessonsOf(course_id).flatMap((lesson, i) => {
        const question = course_id === 202 ? surgery[i] : quizOf(lesson)[0]
        return lessonNotes
          .on(lesson.id)
          .filter(({ author }) => question && author === person)
          .map(({ content, create_time }) => ({
            content,
            create_time,
            object_name: lesson.name,
            chapter_name: courseOf(course_id)!.title,
            object_id: question!.id,
            course_id,
            chapter_id: lesson.id,
          }))
      }),
    )
    .sort((a, b) => b.create_time.localeCompare(a.create_time))

const questionNotes = (person: User) =>
  notesBy(person).map(({ content, create_time, object_id }) => ({
    content,
    create_time,
    object_name: questionOf(object_id)!.name,
    chapter_name: notedIn(person, object_id)?.name ?? '',
    object_id,
  }))

/** The notes that a person has written. `type` 1: on questions, 2: on lessons */
export function writtenBy(person: User, fields: Record<string, any>) {
  const { avatar, nickname } = person
  const items = Number(fields.type) === 2 ? experiencesOf(person) : questionNotes(person)
  const rows = items.map(item => ({ ...item, avatar, nickname }))
  return { ...pageOf(rows, fields), ...morePages(rows, fields) }
}
