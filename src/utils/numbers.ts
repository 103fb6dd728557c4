import { random } from './clock'

/** A whole number from 1 to a, or from a to b. */
export const randomNum = (a: number, b?: number) =>
  b === undefined ? Math.floor(random() * a + 1) : Math.floor(random() * (b - a + 1) + a)

const scales = [
  [1e7, 'kw'],
  [1e4, 'w'],
  [1e3, 'k'],
] as const

/** A count in short: "1.2w". */
export function fabulous(n: number | string): string {
  const count = Number(n)
  const scale = scales.find(([size]) => count >= size)
  // In whole tenths, so that a half goes upward whatever the quotient looks like in binary.
  return scale ? `${(Math.round((count * 10) / scale[0]) / 10).toFixed(1)}${scale[1]}` : String(n)
}
