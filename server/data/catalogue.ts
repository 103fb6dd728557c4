/*
 * Builds the catalogue for one user: named sections whose cards mix courses and products, plus its
 * banners and card icons. `catalogueOf` turns each id in `sections` into a card through `item`, so
 * what a section holds and in which order is decided in that table alone.
 */
import { picture } from '../pictures'
import { remembered } from '../respond'
import type { User } from '../users'
import { courseOf } from './courses'
import { goodsCard } from './goods'
import { productItem } from './home'

const item = (user: User, id: number) => {
  const course = courseOf(id)
  // Courses are looked up first, so a product with the same id as a course would never show.
  return course ? { ...productItem(user, course), pro_type: 1 } : { ...goodsCard(id), pro_type: 2 }
}

/**
 * The position gives the id in `types`, so 'books' gets 3. The key becomes a field beside `types`
 * and must differ from that name.
 */
const sections = [
  ['exams', '精品题库', [101, 104, 102, 105, 106]],
  ['videos', '视频课程', [203, 201, 202, 204]],
  ['books', '图书资料', [302, 501, 301, 503, 502]],
  ['papers', '考前密卷', [4, 103, 107, 504]],
] as const

/**
 * An object, so that a caller can change `made` in place.
 */
export const catalogueVisits = (user: User) => remembered(user, 'catalogue visits', () => ({ made: false }))

/** The catalogue's sections with their courses and products. */
export const catalogueOf = (user: User) => ({
  types: sections.map(([, name], i) => ({ id: i + 1, name })),
  ...Object.fromEntries(sections.map(([key, , ids]) => [key, ids.map(id => item(user, id))])),
})

export const catalogueBanner = ['精选资料\n老师替你挑好了', '考前密卷\n三套做完心里有底'].map(text => ({
  image: picture('banner', text),
  url: '',
}))

/**
 * `path` is drawn as white lines in a 24 × 24 square. With round line ends, a tiny step such as
 * `h.01` becomes a dot, like the cart's wheels.
 */
const sign = (colour: string, path: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="72" height="72" viewBox="0 0 24 24">
<circle cx="12" cy="12" r="12" fill="${colour}"/><path d="${path}" fill="none" stroke="#fff" stroke-width="1.6" stroke-linecap="round" stroke-linejoin="round"/></svg>`

/** The icons on the catalogue's cards, by path: a cart for items on sale, a tick for those that the user has bought. */
export const cataloguePictures = {
  'files/static/index1/cart.png': sign('#ff83a8', 'M5.5 6.5h2l1.6 7.6h7l1.6-5.6H8M10 17.4h.01M15.4 17.4h.01'),
  'files/static/index1/buy.png': sign('#c9c9c9', 'M7 12.4l3.4 3.4L17 9'),
}
