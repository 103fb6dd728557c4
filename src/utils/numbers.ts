import { random } from './clock'

/** A random whole number from 1 to a, or from a to b. */
export const randomInt = (a: number, b?: number) =>
  b === undefined ? Math.floor(random() * a + 1) : Math.floor(random() * (b - a + 1) + a)

const scales = [
  [1e7, 'kw'],
  [1e4, 'w'],
  [1e3, 'k'],
] as const

/** Writes a count in a short form, like "1.2w" for 12,000. */
export function shortCount(n: number | string = 0): string {
  const count = Number(n)
  const scale = scales.find(([size]) => count >= size)
  // `toFixed` alone would write 1150 as "1.1k", as computers store 1.15 as a slightly lower number. So the tenths are
  // rounded first.
  return scale ? `${(Math.round((count * 10) / scale[0]) / 10).toFixed(1)}${scale[1]}` : String(n)
}

/**
 * Fields of the server's records that usually hold a text, even if it looks like a number, as the nickname "666" does.
 */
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
 * The server sometimes sends numbers as texts, which leads to errors: in a condition, the text "0" counts as true. This
 * function returns a copy of a record or list in which such texts are numbers, at every depth. Fields named in `more`
 * and `textFields` stay as they are, and so does any text that would look different as a number ("9.90", "007", "").
 */
export function withNumbers<T>(value: T, more: readonly string[] = []): T {
  if (Array.isArray(value)) return value.map(item => withNumbers(item, more)) as T
  if (typeof value === 'string') return (String(Number(value)) === value ? Number(value) : value) as T
  if (typeof value !== 'object' || !value) return value
  // Question sets are long, and a plain loop is several times faster than `Object.entries`.
  const copy = {} as T
  for (const key in value)
    copy[key] = textFields.has(key) || more.includes(key) ? value[key] : withNumbers(value[key], more)
  return copy
}
