/**
 * An amount of money: a number or a decimal text. Each function that calculates with amounts must keep the order of its
 * steps, as it decides how half a cent is rounded.
 */
export type Amount = number | string | null | undefined

/** An amount with its currency sign, or "" if the amount is missing. */
export const yuan = (amount: Amount, sign = '￥') => ((amount ?? '') === '' ? '' : `${sign}${amount}`)

/** Whether there is an old price to show struck out beside the new one. 0 means that there is none. */
export const isOldPrice = (amount: Amount) => amount !== undefined && Number(amount) !== 0

/**
 * Rounds to n decimals and returns a text. Exact halves are rounded away from zero: 0.125 becomes "0.13". But 1.005
 * becomes "1.00", as computers store it as a slightly lower number.
 */
export const fixed = (value: Amount, n = 2) => ((Number(value) * 10) / 10).toFixed(n)

export const fixedWhole = (value: Amount) => fixed(value, 0)

export const fixedAdd = (a: Amount, b: Amount, n = 2) => fixed((100 * Number(a) + 100 * Number(b)) / 100, n)

export const fixedSubtract = (a: Amount, b: Amount, n = 2) =>
  fixed((100 * Number(a) - 100 * Number(b)) / 100, n)

export const fixedMultiply = (a: Amount, b: Amount, n = 2) =>
  fixed((100 * Number(a) * (100 * Number(b))) / 10000, n)

export const fixedDivide = (a: Amount, b: Amount, n = 2) => fixed((100 * Number(a)) / (100 * Number(b)), n)
