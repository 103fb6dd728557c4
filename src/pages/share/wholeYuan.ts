/** What a typed amount becomes: whole yuan, never more than there is. `notice` says why it was changed. */
export function wholeYuan(
  typed: string | number,
  balance: string | number,
): { text: string; notice?: string } {
  // To the nearest hundredth first: 12.999 is 13.
  const yuan = Math.floor(Math.round(100 * Number(typed)) / 100)
  if (!yuan) return { text: '' }
  if (yuan > Number(balance)) {
    const most = Math.floor(Number(balance))
    return { text: most ? String(most) : '', notice: `最高提现金额为${most}元` }
  }
  if (yuan < 1) return { notice: '最低提现金额为1元', ...wholeYuan(1, balance) }
  return { text: String(yuan) }
}
