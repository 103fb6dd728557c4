/*
 * Serves the shop, from browsing through the cart to ordering. An order starts either from one
 * item (`directParcel`) or from chosen cart lines (`cartParcel`), and both end in `mallParcel`,
 * which gives a parcel or a refusal. The parcel then goes to `mallPreview` to be shown or to
 * `keepOrder` to be placed. Preview and order build the parcel anew from the request, so nothing
 * is held between the two steps.
 */
import { pickAddOns } from '../data/addOns'
import { campaignLink } from '../data/campaign'
import { addToCart, cartLineOf, cartOf, choiceRecord, mallParcel, mallPreview, shortage } from '../data/cart'
import { offeredCoupons, ofMallItems } from '../data/coupons'
import { goodsCard, stockOf } from '../data/goods'
import { mallCard, mallCategories, mallItems, mallOfferOf } from '../data/mallItems'
import { reviewsOf } from '../data/reviews'
import { goodsGroups, goodsOnSale, mallGroups, panelOf, select } from '../data/shopLists'
import { keepOrder, orderPayment } from '../data/shopOrders'
import { picture } from '../pictures'
import { answer, morePages, pageOf, refuse, success } from '../respond'
import type { User } from '../users'

const bannerOf = (request: Request) => [
  { image: picture('banner', '考前30天冲刺营\n每天一讲'), url: campaignLink(request) },
  { image: picture('banner', '新书上架\n老师划好了重点'), url: '' },
]

// Shows the first six goods, and the first two of them carry a badge.
answer(
  'integral/shop',
  ({ user, request }) =>
    success({
      banner: bannerOf(request),
      lists: goodsOnSale({ sort: 1 })
        .slice(0, 6)
        .map(({ id }, i) => ({ ...goodsCard(id), badge_type: i < 2 ? 2 : 0 })),
      categories: mallCategories,
      info: { cart_num: cartOf(user).length },
    }),
  'guest',
)

// Only `cid` is passed on, so other filters in the request have no effect here. `integral/search`
// passes all fields.
answer(
  'integral/index',
  ({ fields }) =>
    success(morePages(select(mallItems, mallGroups, { cid: fields.cid }).map(mallCard), fields)),
  'guest',
)

answer(
  'integral/goods',
  ({ fields, request }) => {
    // Paging comes before the cards are built, so cards are made only for the goods on this page.
    // The banner goes out with page 1 alone, because spreading `false` adds nothing.
    const { lists, total_page } = pageOf(goodsOnSale(fields), fields)
    return success({
      lists: lists.map(({ id }) => goodsCard(id)),
      total_page,
      ...(Number(fields.page) === 1 && { banner: bannerOf(request) }),
    })
  },
  'guest',
)

answer(
  'integral/search',
  ({ fields }) => success(pageOf(select(mallItems, mallGroups, fields).map(mallCard), fields)),
  'guest',
)

answer(
  'integral/screen',
  ({ fields }) => success({ lists: Number(fields.type) === 1 ? panelOf(mallGroups) : panelOf(goodsGroups) }),
  'guest',
)

answer(
  'integral/info',
  ({ fields, user }) => {
    const offer = mallOfferOf(fields.id)
    if (!offer) return refuse('商品不存在')
    // Takes the fields that the page shouldn't get in their raw form out of `item`, which is
    // spread into the reply. A new internal field of a product has to be listed here too, or it is
    // sent along.
    const { specs, combos, addOns, sold, category, limited, promotion, ...item } = offer.product
    const { reviews, labels } = reviewsOf(item.id)
    // The banner texts are the title up to its first `（` and the subtitle, with a line break for
    // each comma. `Number` matters for the freight: the text '0.00' is truthy, but as a number it
    // is 0 and means free shipping.
    return success({
      info: {
        ...item,
        inventory_num: stockOf(item),
        banner: [item.title.split('（')[0]!, item.subtitle].map(text =>
          picture('goods', text.replace(/[，、]/g, '\n')),
        ),
        sale_num: String(sold),
        virtual_sale_num: 0,
        su_type: 1,
        su_desc: Number(item.freight) ? `48小时内发货 · 运费${item.freight}元` : '48小时内发货 · 包邮',
        evaluation_num: reviews.length,
        content: `<h3>商品介绍</h3><p>${item.title}。${item.subtitle}。</p><p><img src="${item.cover_img}"></p>`,
      },
      specs: specs.map(spec => ({
        ...spec,
        // A spec whose `score` and `price` are 0 costs the same as the item.
        ...(spec.score === item.score && spec.price === item.price && { score: 0, price: '0.00' }),
        inventory_num: stockOf(spec),
      })),
      coupons: offeredCoupons(user, item, ofMallItems),
      labels,
      evaluations: reviews.slice(0, 3),
      lists: pickAddOns(user, addOns),
    })
  },
  'guest',
)

const noItem = refuse('商品不存在')

/**
 * Returns a parcel or a refusal. Callers tell them apart by the key `code`, so a parcel must never
 * have a field of that name. Without `num`, one piece is ordered.
 */
function directParcel(user: User, fields: Record<string, any>) {
  const offer = mallOfferOf(fields.id, fields.spec_id)
  return offer ? mallParcel(user, [{ offer, num: Number(fields.num ?? 1) }], fields) : noItem
}

answer(
  'integral/direct',
  ({ user, fields }) => {
    const parcel = directParcel(user, fields)
    if ('code' in parcel) return parcel
    const { info, coupons, address, lists } = mallPreview(user, parcel)
    // A direct purchase has a single line, so its fields are merged into `info`. Where names
    // clash, the value from the preview's `info` wins.
    return success({ info: { ...lists[0], ...info }, coupons, address })
  },
  'user',
)

answer(
  'integral/direct_action',
  ({ user, fields }) => {
    // The default comes before the fields, so an address in the request replaces it. The preview
    // sets no default, so there `mallParcel` can see that no address was given.
    const parcel = directParcel(user, { address_id: 0, ...fields })
    return 'code' in parcel ? parcel : keepOrder(user, parcel, fields)
  },
  'user',
)

answer(
  'integral/cart',
  ({ user, fields }) => {
    const { lists, total_page } = pageOf(cartOf(user), fields)
    // `id` is the cart line, which the other cart handlers expect, and `points_id` is the offer in
    // it.
    const records = lists.map(line => ({ ...choiceRecord(line), id: line.id, points_id: line.offer.id }))
    return success({ lists: records, total_page })
  },
  'user',
)

answer(
  'integral/cart_add',
  ({ user, fields }) => {
    const offer = mallOfferOf(fields.id, fields.spec_id)
    // `addToCart` returns something only when it refuses, and `??` turns its empty result into a
    // success.
    return offer ? (addToCart(user, offer, Number(fields.num ?? 1)) ?? success()) : noItem
  },
  'user',
)

const noLine = refuse('购物车中没有该商品')

answer(
  'integral/cart_num',
  ({ user, fields }) => {
    const line = cartLineOf(user, fields.id)
    if (!line) return noLine
    const num = Number(fields.num)
    // Checked before the line changes, so a refused number leaves the old one in place. The number
    // replaces the old one and isn't added to it.
    const refusal = shortage(line.offer, num)
    if (refusal) return refusal
    line.num = num
    return success()
  },
  'user',
)

answer(
  'integral/cart_del',
  ({ user, fields }) => {
    const line = cartLineOf(user, fields.id)
    if (!line) return noLine
    // Removes the line from the array itself, so `cartOf` must return the stored cart and not a
    // copy.
    cartOf(user).splice(cartOf(user).indexOf(line), 1)
    return success()
  },
  'user',
)

function cartParcel(user: User, fields: Record<string, any>) {
  const lines = [...new Set(String(fields.ids).split(','))].map(id => cartLineOf(user, id))
  return lines.every(line => !!line) ? mallParcel(user, lines, fields) : noLine
}

answer(
  'integral/cart_order',
  ({ user, fields }) => {
    const parcel = cartParcel(user, fields)
    return 'code' in parcel ? parcel : success(mallPreview(user, parcel))
  },
  'user',
)

answer(
  'integral/cart_action',
  ({ user, fields }) => {
    const parcel = cartParcel(user, { address_id: 0, ...fields })
    if ('code' in parcel) return parcel
    const placed = keepOrder(user, parcel, fields)
    // Lines leave the cart only once the order is placed, so a refused order keeps the cart as it
    // was.
    if (placed.code === 1) {
      const lines = cartOf(user)
      const ordered = String(fields.ids).split(',').map(Number)
      lines.splice(0, lines.length, ...lines.filter(({ id }) => !ordered.includes(id)))
    }
    return placed
  },
  'user',
)

// `orderPayment` is called once here and returns the handler for orders of this shop.
answer('integral/order_pay', orderPayment('mall'), 'user')
