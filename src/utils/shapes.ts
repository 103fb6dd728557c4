import { textFields } from './numbers'

/** Whether something read from outside is what its reader takes it for. */
export type Shape<T> = (value: unknown) => value is T

export const isText = (value: unknown): value is string => typeof value === 'string'

/** A number, or the text of one. */
export const isNumeric = (value: unknown): value is number =>
  (typeof value === 'number' || (isText(value) && value.trim() !== '')) && Number.isFinite(Number(value))

/** A record whose fields in `shapes` fit; nothing is said of its other fields. */
export const recordWith =
  <T extends object>(shapes: { [K in keyof T]?: (value: unknown) => boolean } = {}): Shape<T> =>
  (value): value is T =>
    typeof value === 'object' &&
    !!value &&
    !Array.isArray(value) &&
    Object.entries(shapes).every(([key, fits]) =>
      (fits as (field: unknown) => boolean)((value as Record<string, unknown>)[key]),
    )

/** A record of any keys whose fields all fit. */
export const mapOf =
  <T>(fits: Shape<T>): Shape<Record<string, T>> =>
  (value): value is Record<string, T> =>
    recordWith()(value) && Object.values(value).every(fits)

export const listOf =
  <T>(fits: Shape<T>): Shape<T[]> =>
  (value): value is T[] =>
    Array.isArray(value) && value.every(fits)

/** Fields that hold a list wherever they stand. (`label` and `box` do so only at times.) */
const listFields = new Set(
  `adverts alias avatars awards banner basics books cards categories children classes classes_id compilations composes
  coupons courses days details discounts doubles evaluations everyday exams frees gifts goods images items labels list
  lists log logs mails medals members ms names newest ones option papers pdfs people rates reasons replies rights
  score_json scores specs studies tasks threes topic tops tuitions types videos years`.split(/\s+/),
)

/** A list from which rows were taken out comes with the keys of the others: `{ "0": …, "2": … }`. */
function isKeyedList(value: unknown) {
  const keys = recordWith()(value) ? Object.keys(value) : []
  return keys.length > 0 && keys.every(key => /^\d+$/.test(key))
}

function withoutGap(name: string, value: unknown) {
  if (isKeyedList(value)) return Object.values(value as object)
  if (value !== null && value !== '') return value
  if (listFields.has(name)) return []
  return value === '' || textFields.has(name) ? '' : undefined
}

/**
 * A copy without null at any depth: lists are lists, texts are texts, and anything else reads like what is missing, so
 * that defaults stand in.
 */
export function withoutGaps<T>(value: T): T {
  if (Array.isArray(value)) return value.map(withoutGaps) as T
  if (typeof value !== 'object' || !value) return value
  const copy: Record<string, unknown> = {}
  // As in `withNumbers`.
  for (const name in value) copy[name] = withoutGaps(withoutGap(name, value[name]))
  return copy as T
}
