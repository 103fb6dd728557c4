import { random } from './clock'

/** A whole number from 1 to a, or from a to b. */
export const randomNum = (a: number, b?: number) =>
  b === undefined ? Math.floor(random() * a + 1) : Math.floor(random() * (b - a + 1) + a)
