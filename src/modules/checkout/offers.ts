import { $quiet, apis, recordOf } from '@/request/api'
import type { Fields } from '@/request/core'
import { leftover } from '@/request/leftovers'
import { isNumeric, mapOf } from '@/utils/shapes'

/**
 * Identifies something that is sold, by kind, id and part: ["course", 7, 2] is lesson 2 of course 7. All pages that
 * sell the same thing use the same entries, so that the app can tell whether it is already paid. A fourth entry, the
 * chapter of a lesson, isn't compared: the server needs it to find the lesson.
 */
export type Offer = unknown[]

/**
 * Joins the kind, id and part of something that is sold into one text, like "course/7/2/" for lesson 2 of course 7.
 * Without the last "/", the text for course 71 would begin with the text for course 7, and course 71 would pass for a
 * part of course 7.
 */
const nameOf = (offer: Offer) =>
  offer
    .slice(0, 3)
    .flatMap(part => (part == null ? [] : `${part}/`))
    .join('')

/** Whether the offer `one` is the same as `other` or a part of it, like a lesson of a course. */
export const isIn = (one: Offer, other: Offer) => nameOf(one).startsWith(nameOf(other))

/**
 * Remembers which course is meant by the id of a spec (a variant of a course) or an add-on, because an order may name
 * the course only by such an id.
 */
function courseNames(key: string) {
  const courses = leftover(key, mapOf(isNumeric), { inTab: true, forNext: () => true })
  return {
    note: (named: [id: number, course: number][]) =>
      courses.store({ ...courses.read(), ...Object.fromEntries(named) }),
    courseOf: (id: unknown) => courses.read()?.[String(id)],
  }
}

const specs = courseNames('course_specs')
const addOns = courseNames('course_add_ons')

export const noteSpecs = (course: number, sold: { id: number }[]) =>
  specs.note(sold.map(({ id }) => [id, course]))

export const noteAddOns = (sold: { id: number; course_id?: number }[]) =>
  addOns.note(sold.flatMap(({ id, course_id }) => (course_id ? [[id, course_id]] : [])))

/**
 * Identifies a course that is sold, or one `part` of it, like a lesson. `id`: the id of the course or of one of its
 * specs (variants). `chapter`: the id of the chapter, if the part is a lesson.
 */
export const courseOffer = (id: unknown, part?: unknown, chapter?: unknown): Offer => [
  'course',
  specs.courseOf(id) ?? id,
  part,
  chapter,
]

/** The courses among the add-ons of an order. `ids`: the ids of the add-ons, joined by ",". */
export const addOnOffers = (ids = ''): Offer[] =>
  ids.split(',').flatMap(id => {
    const course = addOns.courseOf(id)
    return course ? [courseOffer(course)] : []
  })

/** Returns the field `info` of the server's answer: null if the answer has no `info`, undefined if no answer came. */
async function infoOf(path: string, fields: Fields) {
  const res = await $quiet<{ info?: Record<string, unknown> }>(path, fields)
  return res && (recordOf(res)?.info ?? null)
}

const courseInfo = (id: unknown) => infoOf(apis.courseInfo, { id })

const membershipInfo = () => infoOf(apis.card_vip, {})

/**
 * Called before an order: returns what the user already has of something that can be bought again, like the last day of
 * their membership. If that has changed later, `isBought` knows that the user has paid.
 */
export async function ownedOf([kind, id, part]: Offer): Promise<unknown> {
  if (kind === 'course' && part == null) {
    const course = await courseInfo(id)
    return course && !!course.buy_status
  }
  if (kind !== 'membership') return undefined
  const membership = await membershipInfo()
  return membership ? (membership.vip_time ?? '') : undefined
}

interface Chapter {
  info?: { buy_status: number }
  lists?: { id: number; lock_status: number }[]
}

/** Whether the user has bought a lesson, either by itself or with the whole course. */
async function isUnlocked(course_id: unknown, lesson: unknown, chapter_id: unknown) {
  const res = await $quiet<Chapter>(apis.courseChapterVideoChild, { course_id, chapter_id })
  const chapter = recordOf(res)
  const listed = chapter?.lists?.find(({ id }) => id === Number(lesson))
  return res && (listed ? !!(chapter!.info?.buy_status || listed.lock_status) : null)
}

/**
 * Asks the server whether the user has paid for an offer. `owned`: what `ownedOf` returned before the order. The result
 * is null if the server can't tell, and undefined if no answer came.
 */
export async function isBought(
  [kind, id, part, chapter]: Offer,
  owned?: unknown,
): Promise<boolean | null | undefined> {
  switch (kind) {
    case 'course': {
      if (chapter != null) return isUnlocked(id, part, chapter)
      const course = await courseInfo(id)
      if (course?.buy_status) return Number(course.forever_status) < 1 && owned !== false ? null : true
      return course && (part == null ? false : null)
    }
    case 'membership': {
      const membership = owned === undefined ? null : await membershipInfo()
      return membership && !!membership.vip_status && membership.vip_time !== owned
    }
    case 'material': {
      const material = await infoOf(apis.materialInfo, { id })
      return material && material.buy_status === 1
    }
    // For an order of goods, `kind` is the endpoint that takes its payment. The endpoint also tells whether it is paid.
    case apis.productOrderPay:
    case apis.integralOrderPay: {
      const order = await infoOf(kind, { order_id: id })
      return order && order.pay_status === 1
    }
  }
  return null
}
