/** Corrects a typed amount to whole yuan, the balance at most. `notice` tells the user of any change but rounding. */
export function wholeYuan(
  typed: string | number,
  balance: string | number,
): { text: string; notice?: string } {
  // Rounds to two decimals, then cuts these off: 12.99 becomes 12, but 12.999 is rounded to 13.00 and becomes 13.
  const yuan = Math.floor(Math.round(100 * Number(typed)) / 100)
  if (!yuan) return { text: '' }
  if (yuan > Number(balance)) {
    const most = Math.floor(Number(balance))
    return { text: most ? String(most) : '', notice: `最高提现金额为${most}元` }
  }
  if (yuan < 1) return { notice: '最低提现金额为1元', ...wholeYuan(1, balance) }
  return { text: String(yuan) }
}
