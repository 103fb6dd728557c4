/*
 * Serves articles: shows one with its price for this user, and handles reading, sharing and buying
 * it. Sharing and paying both lead to `giveMaterial`, and `ownMaterials` then decides whether the
 * article counts as bought. The two payment steps build their basket with `saleOf`, so preview and
 * order follow the same rules.
 */
import {
  categories,
  giveMaterial,
  materialOf,
  materials,
  nextMaterial,
  ownMaterials,
  priceOf,
  readMaterials,
  textOf,
} from '../data/materials'
import { inCents } from '../data/money'
import { placeOrder, plainBasket, previewOf } from '../data/orders'
import { changePoints } from '../data/points'
import { picture } from '../pictures'
import { answer, refuse, success } from '../respond'
import type { User } from '../users'

// Categories whose id is 0 or empty are left out.
answer('material/category', () => success({ lists: categories.filter(({ id }) => id) }), 'guest')

const missing = refuse('考点不存在或已下架')

answer('material/info', ({ fields, user }) => {
  const material = materialOf(fields.id)
  if (!material) return missing
  const { id, title, category, read_num, share_status } = material
  const { price, real_price, discount_time } = priceOf(user, material)
  // `score` is the price in points, at 100 points to 1 yuan, so a `real_price` of 3.5 gives 350.
  // The picture shows the title up to its first full-width colon, or all of it if there is none.
  return success({
    info: {
      id,
      title,
      read_num,
      share_status,
      // The picture's path is sent without `/files`, because the app puts the address of its picture host before it,
      // and that address contains `/files`.
      image: picture('banner', title.split('：')[0]!).replace('/files', ''),
      content: textOf(material),
      price: price.toFixed(2),
      real_price: real_price.toFixed(2),
      discount_time: discount_time || '',
      score: Math.round(100 * real_price),
      mine_score: user.points,
      buy_status: ownMaterials(user).includes(id) ? 1 : 0,
      read_status: readMaterials(user).has(id) ? 1 : 0,
      last_id: nextMaterial(material)?.id ?? '',
    },
    lists: materials
      .filter(other => other.category === category && other !== material)
      .slice(0, 5)
      .map(({ id, title, label, read_num }) => ({ id, title, label, read_num })),
    rule: '<p>签到、打卡和读完考点都能获得积分。</p><p>100积分可抵扣1元。</p>',
  })
})

answer('material/read_action', ({ fields, user }) => {
  const material = materialOf(fields.id)
  if (!material) return missing
  const read = readMaterials(user)
  // An article that costs this user nothing can be read without owning it.
  if (priceOf(user, material).real_price && !ownMaterials(user).includes(material.id))
    return refuse('请先获取全文')
  // Reading again succeeds but earns 0, so each article pays its 5 points to a user once.
  if (read.has(material.id)) return success({ score: 0 })
  read.add(material.id)
  changePoints(user, 5, '阅读考点')
  return success({ score: 5 })
})

answer('material/share', ({ fields, user }) => {
  const material = materialOf(fields.id)
  if (!material) return missing
  if (material.share_status !== 1) return refuse('该考点不支持分享兑换')
  giveMaterial(user, material)
  return success()
})

/** An article and the basket with which the user buys it. Undefined if there is no such article or nothing to pay. */
function saleOf(user: User, id: unknown) {
  const material = materialOf(id)
  if (!material || ownMaterials(user).includes(material.id)) return undefined
  // A total of 0 makes the function return undefined, so a free article never becomes an order.
  const total = inCents(priceOf(user, material).real_price)
  // The hand-over is passed as a callback and not run here, because the preview builds this basket
  // too and must not give the article away.
  return total ? { material, basket: plainBasket(total, () => giveMaterial(user, material)) } : undefined
}

const notForSale = refuse('该考点已购买或无需购买')

answer('material/payment', ({ fields, user }) => {
  const sale = saleOf(user, fields.id)
  if (!sale) return notForSale
  const { info } = previewOf(user, sale.basket)
  return success({ info, material: { title: sale.material.title } })
})

answer('material/payment_action', ({ fields, user }) => {
  // The sale is built afresh, so an article that the user has come to own since the preview is
  // refused.
  const sale = saleOf(user, fields.id)
  return sale ? placeOrder(user, sale.basket, fields) : notForSale
})
