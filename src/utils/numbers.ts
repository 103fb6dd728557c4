import { random } from './clock'

/** A whole number from 1 to a, or from a to b. */
export const randomInt = (a: number, b?: number) =>
  b === undefined ? Math.floor(random() * a + 1) : Math.floor(random() * (b - a + 1) + a)

const scales = [
  [1e7, 'kw'],
  [1e4, 'w'],
  [1e3, 'k'],
] as const

/** A count in short: "1.2w". */
export function shortCount(n: number | string = 0): string {
  const count = Number(n)
  const scale = scales.find(([size]) => count >= size)
  // In whole tenths, so that a half goes upward whatever the quotient looks like in binary.
  return scale ? `${(Math.round((count * 10) / scale[0]) / 10).toFixed(1)}${scale[1]}` : String(n)
}

/** Texts in every record, whatever they read like. */
export const textFields = new Set([
  'title',
  'subtitle',
  'name',
  'nickname',
  'username',
  'content',
  'text',
  'value',
  'answer',
  'mobile',
])

/**
 * The server sends numbers as texts at times, and "0" is true. A copy of a record or list with such texts made numbers
 * at every depth, but for the fields in `more` and those that are texts everywhere. What would read differently as a
 * number ("9.90", "007", "") stays as it was sent.
 */
export function withNumbers<T>(value: T, more: readonly string[] = []): T {
  if (Array.isArray(value)) return value.map(item => withNumbers(item, more)) as T
  if (typeof value === 'string') return (String(Number(value)) === value ? Number(value) : value) as T
  if (typeof value !== 'object' || !value) return value
  // A plain loop is several times faster than entries, and question sets are long.
  const copy = {} as T
  for (const key in value)
    copy[key] = textFields.has(key) || more.includes(key) ? value[key] : withNumbers(value[key], more)
  return copy
}
