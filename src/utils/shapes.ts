import { textFields } from './numbers'

/** Checks whether a value from outside, like one stored on the device, has the type that the code expects. */
export type Shape<T> = (value: unknown) => value is T

export const isText = (value: unknown): value is string => typeof value === 'string'

/** Accepts a number, or a text that can be read as one, like "7". */
export const isNumeric = (value: unknown): value is number =>
  (typeof value === 'number' || (isText(value) && value.trim() !== '')) && Number.isFinite(Number(value))

/** Accepts a record whose fields fit `shapes`. Its other fields aren't checked. */
export const recordWith =
  <T extends object>(shapes: { [K in keyof T]?: (value: unknown) => boolean } = {}): Shape<T> =>
  (value): value is T =>
    typeof value === 'object' &&
    !!value &&
    !Array.isArray(value) &&
    Object.entries(shapes).every(([key, fits]) =>
      (fits as (field: unknown) => boolean)((value as Record<string, unknown>)[key]),
    )

/** Accepts a record with any keys if `fits` accepts each of its values. */
export const mapOf =
  <T>(fits: Shape<T>): Shape<Record<string, T>> =>
  (value): value is Record<string, T> =>
    recordWith()(value) && Object.values(value).every(fits)

export const listOf =
  <T>(fits: Shape<T>): Shape<T[]> =>
  (value): value is T[] =>
    Array.isArray(value) && value.every(fits)

/**
 * Fields of the server's records that always hold a list. `label` and `box` are left out, as they sometimes hold
 * something else.
 */
const listFields = new Set(
  `adverts alias avatars awards banner basics books cards categories children classes classes_id compilations composes
  coupons courses days details discounts doubles evaluations everyday exams frees gifts goods images items labels list
  lists log logs mails medals members ms names newest ones option papers pdfs people rates reasons replies rights
  score_json scores specs studies tasks threes topic tops tuitions types videos years`.split(/\s+/),
)

/**
 * Whether this looks like a list in the form of a record, `{ "0": …, "2": … }`. The server sends lists like this after
 * it has removed rows. A record whose keys are ids looks the same.
 */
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
 * Returns a copy without null at any depth. Instead of null, list fields hold an empty list, text fields an empty text,
 * and all others undefined, so that default values apply.
 */
export function withoutGaps<T>(value: T): T {
  if (Array.isArray(value)) return value.map(withoutGaps) as T
  if (typeof value !== 'object' || !value) return value
  const copy: Record<string, unknown> = {}
  // Question sets are long, and a plain loop is faster than `Object.entries`.
  for (const name in value) copy[name] = withoutGaps(withoutGap(name, value[name]))
  return copy as T
}
