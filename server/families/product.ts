/*
 * Answers the shop's requests, from the list of goods through one product and its add-ons to
 * ordering and paying. Ids are resolved by `offerOf`, whose result carries the product. The
 * preview and the real order both start from `goodsParcel`, but only the real order goes on to
 * `keepOrder`.
 */
import { pickAddOns } from '../data/addOns'
import { offeredCoupons, ofGoods } from '../data/coupons'
import { soldCounts } from '../data/courses'
import { goodsCard, offerOf, stockOf } from '../data/goods'
import { goodsParcel } from '../data/goodsOrders'
import { previewOf } from '../data/orders'
import { reviewsOf } from '../data/reviews'
import { goodsOnSale } from '../data/shopLists'
import { keepOrder, orderPayment, shopOrderOf, shopOrdersOf } from '../data/shopOrders'
import { picture, qrPicture } from '../pictures'
import { answer, pageOf, refuse, success } from '../respond'

const noProduct = refuse('商品不存在')

answer(
  'product/index',
  ({ user, fields }) => {
    // Orders without a `pay_time` contribute no lines, so goods that were ordered but not paid for
    // still get `buy_status` 0.
    const bought = shopOrdersOf(user).flatMap(({ pay_time, lines }) => (pay_time ? lines : []))
    const { lists, total_page } = pageOf(goodsOnSale(), fields)
    return success({
      lists: lists.map(({ id }) => ({
        ...goodsCard(id),
        buy_status: bought.some(({ product_id }) => product_id === id) ? 1 : 0,
      })),
      total_page,
      banner: [{ image: picture('banner', '图书资料\n纸上得来也要快'), url: '' }],
    })
  },
  'guest',
)

answer(
  'product/info',
  ({ fields, user }) => {
    const offer = offerOf(fields.id)
    if (!offer) return noProduct
    // These fields are split off so that spreading `product` into `info` doesn't send them. Specs
    // and combos go out as lists of their own, without their add-ons, and `sold` goes through
    // `soldCounts`.
    const { specs, combos, addOns, sold, promotion, ...product } = offer.product
    // Reviews are looked up by the product's own id, because `fields.id` may be that of a spec or
    // combo.
    const { reviews, labels } = reviewsOf(product.id)
    return success({
      info: {
        ...product,
        inventory_num: stockOf(product),
        feature: product.subtitle,
        banner: [product.title.split('（')[0]!, product.subtitle].map(text =>
          picture('goods', text.replace(/[ ，、]/g, '\n')),
        ),
        newest: ['李同学 5分钟前购买了本商品', '王护士 12分钟前购买了本商品', '陈同学 半小时前购买了本商品'],
        ...soldCounts(sold),
        su_type: 1,
        su_desc: '48小时内发货 · 江苏省内包邮',
        evaluation_num: reviews.length,
        content: `<h3>商品介绍</h3><p>${product.title}。${product.subtitle}。</p><p><img src="${product.cover_img}"></p>`,
      },
      specs: specs.map(({ addOns, ...spec }) => ({ ...spec, inventory_num: stockOf(spec) })),
      composes: combos.map(({ addOns, ...combo }) => combo),
      coupons: offeredCoupons(user, product, ofGoods),
      labels,
      evaluations: reviews.slice(0, 3),
    })
  },
  'guest',
)

answer(
  'product/binding',
  ({ fields, user }) => {
    const offer = offerOf(fields.id, fields.spec_id)
    return offer ? success({ lists: pickAddOns(user, offer.addOns) }) : noProduct
  },
  'guest',
)

answer(
  'product/payment',
  ({ user, fields }) => {
    const parcel = goodsParcel(user, fields)
    // `goodsParcel` returns either a parcel or a finished refusal. Only the refusal has a `code`,
    // so it can be passed on as it is.
    if ('code' in parcel) return parcel
    const { lines, address = null, basket, release } = parcel
    // A preview makes no order, so it calls `release` itself. `product/payment_action` instead
    // hands the whole parcel to `keepOrder`.
    release()
    return success({ ...previewOf(user, basket), lists: lines, address })
  },
  'user',
)

answer(
  'product/payment_action',
  ({ user, fields }) => {
    // The 0 stands before the spread, so it counts only if the app sends no `address_id`. The
    // preview adds no such default.
    const parcel = goodsParcel(user, { address_id: 0, ...fields })
    return 'code' in parcel ? parcel : keepOrder(user, parcel, fields)
  },
  'user',
)

answer('product/order_pay', orderPayment('goods'), 'user')

answer(
  'product/pay_success',
  ({ user, fields }) => {
    if (!shopOrderOf(user, fields.order_id)) return refuse('订单不存在')
    return success({ info: { er_code: qrPicture('岚川备考交流群') } })
  },
  'user',
)
