export const inCents = (amount: unknown) => Math.round(100 * Number(amount)) || 0
export const inYuan = (cents: number) => (cents / 100).toFixed(2)
