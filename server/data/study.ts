import { picture } from '../pictures'
import { remembered } from '../respond'
import { regulars, sampleUser, type User } from '../users'
import { bookFigures } from './books'
import { bankFigures } from './chapterTree'
import {
  boughtCourses,
  type Course,
  classCourses,
  courseOf,
  courses,
  examEndOf,
  isForGood,
  isForMembers,
  lastDayOf,
  lectures,
  mayUse,
  ownedCourses,
  triedCourses,
} from './courses'
import { thisYear } from './dates'
import { materialOf, ownMaterials } from './materials'
import { membership } from './memberships'
import { videoFigures } from './videoCourses'

export const categories = [
  { name: '我的课程', type: 1 },
  { name: '考点', type: 4 },
  { name: '电子书', type: 5 },
  { name: '班级', type: 6 },
]

/** Ids of the courses for which a user has written a review. */
export const reviewed = (user: User) =>
  remembered(user, 'reviewed', () => new Set(regulars.includes(user) ? [102, 201] : []))

export function progressOf(user: User, { id, type }: Course) {
  if (type === 7) return bookFigures(id)
  return type === 3 || type === 4 ? videoFigures(user, id) : bankFigures(user, id)
}

/** Whether a user has, or had, a course only because of a membership. */
const isByMembership = (user: User, course: number) =>
  isForMembers(course) && !!membership(user).until && !ownedCourses(user).has(course)

function validUntil(user: User, course: Course): string {
  if (isByMembership(user, course.id)) return membership(user).until
  if (isForGood(course)) return '长期有效'
  const bought = boughtCourses(user).get(course.id)
  return bought ? lastDayOf(course, bought) : examEndOf(course) || '购买后一年'
}

const entryOf = (user: User, course: Course) => {
  const isOwned = mayUse(user, course.id)
  return {
    id: 5000 + course.id,
    course_id: course.id,
    course_type: course.type,
    course_title: course.title,
    temp_type: course.temp_type,
    cover_img: course.cover_img,
    buy_status: isOwned ? 1 : 0,
    evaluation_status: reviewed(user).has(course.id) ? 1 : 0,
    everyday_status: [101, 105].includes(course.id) ? 1 : 0,
    effective_day: validUntil(user, course),
    ...progressOf(user, course),
  }
}

const pointsOf = (user: User) =>
  ownMaterials(user).map(id => ({
    id: 6000 + id,
    material_id: id,
    course_title: id % 3 ? '高频考点' : '易错辨析',
    title: materialOf(id)!.title,
    course_type: 5,
  }))

const theClass = {
  id: 7001,
  name: '2027护士资格考试 全科精讲班',
  cover_img: picture('course', '护士资格\n全科精讲班'),
  effective_day: `${thisYear() + 1}-12-31`,
  video_course_num: lectures.length,
  exam_course_num: 3,
}

/** The ids of the entries that a user has pinned to the top of their study list, in the order of pinning. */
const pinned = (user: User) => remembered(user, 'pinned', () => new Set<number>())

/** A user's courses: pinned ones first, then the latest bought, and last the ones that the user can only try. */
function myCourses(user: User) {
  const top = [...pinned(user)]
  const bought = ({ course_id }: { course_id: number }) => boughtCourses(user).get(course_id) ?? ''
  return (
    courses
      // Courses that have expired stay in the list, so that the user can buy them again.
      .filter(
        ({ id }) =>
          boughtCourses(user).has(id) ||
          isByMembership(user, id) ||
          (triedCourses(user).has(id) && !classCourses(user).includes(id)),
      )
      .map(course => entryOf(user, course))
      .map(entry => ({ ...entry, top_num: top.indexOf(entry.id) + 1 }))
      .sort(
        (a, b) => b.top_num - a.top_num || b.buy_status - a.buy_status || bought(b).localeCompare(bought(a)),
      )
  )
}

/** Some of a user's courses for the public profile. The covers there are upright, not wide as in the study list. */
export const recentStudies = (user: User) =>
  myCourses(user)
    .slice(0, 6)
    .map(({ course_id, cover_img, course_title }) => ({
      id: course_id,
      cover_img: cover_img.replace('/course/', '/book/'),
      title: course_title,
    }))

export function entriesOf(user: User, type: unknown, keyword = '') {
  const lists: Record<number, () => { course_title?: string; title?: string; name?: string }[]> = {
    1: () => myCourses(user),
    4: () => pointsOf(user),
    5: () => myCourses(user).filter(({ course_type }) => course_type === 7),
    6: () => (user === sampleUser ? [theClass] : []),
  }
  const entries = lists[Number(type)]?.() ?? []
  return entries.filter(({ title, course_title, name }) =>
    (title ?? course_title ?? name ?? '').includes(keyword),
  )
}

/**
 * Pins a course to the top of the user's study list, or unpins it. Returns whether the course is pinned now, or
 * undefined if it isn't in the list.
 */
export function togglePin(user: User, id: number): boolean | undefined {
  if (!myCourses(user).some(entry => entry.id === id)) return undefined
  if (pinned(user).delete(id)) return false
  pinned(user).add(id)
  return true
}

export function classOf(user: User, id: unknown) {
  if (user !== sampleUser || Number(id) !== theClass.id) return undefined
  const { effective_day } = theClass
  return {
    info: theClass,
    videos: lectures.map(course => ({ ...entryOf(user, course), effective_day })),
    exams: [101, 102, 103].map(id => ({
      ...entryOf(user, courseOf(id)!),
      effective_day,
      study_rate: bankFigures(user, id).progress_rate,
    })),
  }
}

/** Shortcuts to courses that the user can continue. */
export const quickCourses = (user: User) =>
  (user === sampleUser
    ? [
        { id: 101, title: '章节练习', subtitle: '接着上次练', label_type: 1 },
        { id: 201, title: '视频精讲', subtitle: '接着上次看', label_type: 0 },
        { id: 102, title: '历年真题', subtitle: '2016-2026', label_type: 0 },
        { id: 301, title: '重点笔记', subtitle: '电子书', label_type: 0 },
      ]
    : []
  ).map(({ id, ...link }) => {
    const { type, temp_type, title } = courseOf(id)!
    return { ...link, course_id: id, course_type: type, temp_type, course_title: title }
  })

export const studyBanner = `<svg xmlns="http://www.w3.org/2000/svg" width="702" height="120" viewBox="0 0 702 120">
<defs><linearGradient id="g"><stop stop-color="#dfeaff"/><stop offset="1" stop-color="#b7ceff"/></linearGradient></defs>
<rect width="702" height="120" fill="url(#g)"/><circle cx="600" cy="130" r="90" fill="#fff" opacity=".16"/>
<g font-family="PingFang SC,Noto Sans CJK SC,sans-serif" fill="#27469a"><text x="32" y="54" font-size="32" font-weight="600">考前30天冲刺营</text>
<text x="32" y="92" font-size="24">每天一讲，名师带你过重点</text></g></svg>`
