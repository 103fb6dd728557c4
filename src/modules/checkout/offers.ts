import { $quiet, apis, recordOf } from '@/request/api'
import type { Fields } from '@/request/core'
import { leftover } from '@/request/leftovers'
import { isNumeric, mapOf } from '@/utils/shapes'

/**
 * What is sold, from its kind to its part: ["course", 7, 2] is one lesson of ["course", 7]. It has one name, wherever it
 * is sold. A fourth entry is no part of it: the chapter that lists the lesson.
 */
export type Offer = unknown[]

/** Ends each part, so that no number begins another one. */
const nameOf = (offer: Offer) =>
  offer
    .slice(0, 3)
    .flatMap(part => (part == null ? [] : `${part}/`))
    .join('')

/** Whether one is the other, or a part of it. */
export const isIn = (one: Offer, other: Offer) => nameOf(one).startsWith(nameOf(other))

/** Which courses are sold by other ids. */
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

/** A course by its own id or that of a spec, or a part of it; a lesson with its chapter. */
export const courseOffer = (id: unknown, part?: unknown, chapter?: unknown): Offer => [
  'course',
  specs.courseOf(id) ?? id,
  part,
  chapter,
]

/** The courses among add-ons, whose ids are joined by ",". */
export const addOnOffers = (ids = ''): Offer[] =>
  ids.split(',').flatMap(id => {
    const course = addOns.courseOf(id)
    return course ? [courseOffer(course)] : []
  })

/** What a path says of something. null: nothing. Undefined: no answer came. */
async function infoOf(path: string, fields: Fields) {
  const res = await $quiet<{ info?: Record<string, unknown> }>(path, fields)
  return res && (recordOf(res)?.info ?? null)
}

const courseInfo = (id: unknown) => infoOf(apis.courseInfo, { id })

const membershipInfo = () => infoOf(apis.card_vip, {})

/** For `isBought`, before an order: what one has of it already, where one can have more of it. */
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

/** Whether a lesson is open by its own purchase or by that of its course. */
async function isUnlocked(course_id: unknown, lesson: unknown, chapter_id: unknown) {
  const res = await $quiet<Chapter>(apis.courseChapterVideoChild, { course_id, chapter_id })
  const chapter = recordOf(res)
  const listed = chapter?.lists?.find(({ id }) => id === Number(lesson))
  return res && (listed ? !!(chapter!.info?.buy_status || listed.lock_status) : null)
}

/**
 * Whether the user has paid for it, by what the server says; `owned` is what they had before. null: that can't be told.
 * Undefined: no answer came.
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
    // An order of goods is named by the path that takes its payment, and tells of it.
    case apis.productOrderPay:
    case apis.integralOrderPay: {
      const order = await infoOf(kind, { order_id: id })
      return order && order.pay_status === 1
    }
  }
  return null
}
