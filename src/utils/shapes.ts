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

/**
 * A copy without null at any depth. The server sends it for what is missing, so that it reads like that: defaults stand
 * in, and in place of `lists` an empty one.
 */
export function withoutNull<T>(value: T): T {
  if (Array.isArray(value)) return value.map(withoutNull) as T
  if (typeof value !== 'object' || !value) return value
  const copy: Record<string, unknown> = {}
  // As in `withNumbers`.
  for (const key in value)
    copy[key] = value[key] !== null ? withoutNull(value[key]) : key === 'lists' ? [] : undefined
  return copy as T
}
