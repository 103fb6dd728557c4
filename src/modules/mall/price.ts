/** What an item of the points mall costs: points, money or both. */
export function pointsPrice(score: number | string, price: number | string) {
  const money = Number(price)
  if (Number(score) > 0) return money > 0 ? `${score}积分+${price}元` : `${score}积分`
  return money >= 0 ? `${price}元` : ''
}
