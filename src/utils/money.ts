/** Amounts arrive as numbers or decimal texts. The steps below fix where a half cent goes: keep their order. */
export type Amount = number | string | null | undefined

/** An amount with its sign; nothing where there is none. */
export const yuan = (amount: Amount, sign = '￥') => ((amount ?? '') === '' ? '' : `${sign}${amount}`)

/** Whether an old price can stand struck out beside the new one: 0 is none. */
export const isOldPrice = (amount: Amount) => amount !== undefined && Number(amount) !== 0

/** A text with n decimals. Exact halves go away from zero; 1.005 is none: in binary it lies below. */
export const fixed = (value: Amount, n = 2) => ((Number(value) * 10) / 10).toFixed(n)

export const fixedWhole = (value: Amount) => fixed(value, 0)

export const fixedAdd = (a: Amount, b: Amount, n = 2) => fixed((100 * Number(a) + 100 * Number(b)) / 100, n)

export const fixedSubtract = (a: Amount, b: Amount, n = 2) =>
  fixed((100 * Number(a) - 100 * Number(b)) / 100, n)

export const fixedMultiply = (a: Amount, b: Amount, n = 2) =>
  fixed((100 * Number(a) * (100 * Number(b))) / 10000, n)

export const fixedDivide = (a: Amount, b: Amount, n = 2) => fixed((100 * Number(a)) / (100 * Number(b)), n)
