import { $quiet, apis, recordOf } from '@/request/api'
import type { Fields } from '@/request/core'
import { leftover } from '@/request/leftovers'
import { isNumeric, mapOf } from '@/utils/shapes'

/**
 * What is sold, from its kind to its part: ["course", 7, 2] is one lesson of ["course", 7]. It has one name, wherever it
 * is sold.
 */
export type Offer = unknown[]

/** Ends each part, so that no number begins another one. */
const nameOf = (offer: Offer) => offer.flatMap(part => (part == null ? [] : `${part}/`)).join('')

export const isSameOffer = (one: Offer, other: Offer) => nameOf(one) === nameOf(other)

/** Whether one is the other, or a part of it. */
export const overlaps = (one: Offer, other: Offer) =>
  nameOf(one).startsWith(nameOf(other)) || nameOf(other).startsWith(nameOf(one))

/** Which courses are sold by other ids. */
function courseNames(key: string) {
  const courses = leftover(key, mapOf(isNumeric), { inTab: true, forNext: () => true })
  return {
    note: (named: [id: number, course: number][]) =>
      courses.leave({ ...courses.read(), ...Object.fromEntries(named) }),
    courseOf: (id: unknown) => courses.read()?.[String(id)],
  }
}

const specs = courseNames('course_specs')
const addOns = courseNames('course_add_ons')

export const noteSpecs = (course: number, sold: { id: number }[]) =>
  specs.note(sold.map(({ id }) => [id, course]))

export const noteAddOns = (sold: { id: number; course_id?: number }[]) =>
  addOns.note(sold.flatMap(({ id, course_id }) => (course_id ? [[id, course_id]] : [])))

/** A course by its own id or that of a spec, or a part of it. */
export const courseOffer = (id: unknown, part?: unknown): Offer => ['course', specs.courseOf(id) ?? id, part]

/** The courses among add-ons, whose ids are joined by ",". */
export const addOnOffers = (ids = ''): Offer[] =>
  ids.split(',').flatMap(id => {
    const course = addOns.courseOf(id)
    return course ? [courseOffer(course)] : []
  })

/** What a path says of something. */
const infoOf = async (path: string, fields: Fields) =>
  recordOf(await $quiet<{ info?: Record<string, unknown> }>(path, fields))?.info

const tellingAll: unknown[] = ['material', apis.productOrderPay, apis.integralOrderPay]

/** Whether its own record says all about its payment. */
export const tellsAll = ([kind]: Offer) => tellingAll.includes(kind)

/** Whether the user has paid for it since they `owned` that, by what the server says. Nothing: that can't be told. */
export async function isBought([kind, id, part]: Offer, owned?: string): Promise<boolean | undefined> {
  switch (kind) {
    case 'course': {
      const course = await infoOf(apis.courseInfo, { id })
      if (!course) return undefined
      // Who may buy it again may have had it before.
      if (course.buy_status) return Number(course.forever_status) < 1 ? undefined : true
      return part == null ? false : undefined
    }
    case 'membership': {
      const membership = owned === undefined ? undefined : await infoOf(apis.card_vip, {})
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
  return undefined
}

/** Whether the user has it for good, as far as the server says. A single lesson, once paid for, always is. */
export const isOwned = async (offer: Offer) =>
  (offer[0] === 'course' && offer[2] != null) || !!(await isBought(offer))
