export const inCents = (amount: unknown) => Math.round(100 * Number(amount)) || 0
export const inYuan = (cents: number) => (cents / 100).toFixed(2)

/** An amount that somebody has typed, in cents. Undefined for texts like "1e3", "-1" and "1.234". */
export function centsOf(text: unknown): number | undefined {
  const amount = String(text ?? '').trim()
  return /^\d{1,8}(\.\d{1,2})?$/.test(amount) ? inCents(amount) : undefined
}
