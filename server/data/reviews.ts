import { atStart } from '../answers'
import { picture } from '../pictures'
import type { User } from '../users'
import { productOf } from './goods'
import { mallOfferOf } from './mallItems'

const people = [
  ['小雨点', '市第一人民医院'],
  ['护士小周', '省中医院'],
  ['阿敏', ''],
  ['备考的晴天', '护理职业学院'],
  ['大白', '妇幼保健院'],
  ['橙子', ''],
  ['静静静', '社区卫生服务中心'],
] as const

const courseTexts = [
  '解析写得很细，不懂的地方看一遍就明白了，比自己翻书快多了。',
  '每天下夜班学四十分钟，三个月下来错题少了一大半。',
  '老师讲得清楚，重点都划出来了，推荐给科室的同事一起学。',
  '考过了！真题里好几道都练到过。',
  '界面清爽，学到哪里随时能接着来。',
  '第二年考，换了这个才知道自己以前输在哪里。',
  '章节分得细，等电梯的时候也能学一点。',
  '更新很及时，新大纲的考点已经有了。',
  '客服回复快，问的问题当天就有老师解答。',
  '价格不贵，一顿火锅钱换一次通过，值。',
]

const bookTexts = [
  '大小刚好放进白大褂口袋，等电梯的时候也能翻两页。',
  '纸张厚实，印得清楚，晚上看也不累。',
  '给科室的实习生也买了一份，都说好用。',
  '重点划得准，和老师讲的对得上。',
  '发货快，第二天就到了，边角没有压坏。',
  '内容比想象的全，考完上班也用得着。',
  '拿到就翻了一遍，表格特别省时间。',
]

const thingTexts = [
  '做工不错，和图片上一样，科里同事都来问链接。',
  '上班天天在用，一个月了没出问题。',
  '小巧，不占地方，送人也拿得出手。',
  '发货快，包装很好。',
  '颜色比图片淡一点，更好看。',
]

const courseLabels = ['讲解清晰', '题目全面', '重点突出', '性价比高']
const goodsLabels = ['小巧方便', '质量不错', '发货快']

/** Their category in the points mall. */
const books = 3

/** Courses and products that somebody has written about, and how often. */
const counts: Record<number, number> = {
  101: 14,
  104: 27,
  105: 2,
  203: 6,
  501: 23,
  503: 3,
  801: 9,
  823: 4,
  830: 12,
}

interface Written {
  product: number
  user: User
  content: string
  /** Names. */
  labels: string[]
  images: string
}

const written: Written[] = []
atStart(() => {
  written.length = 0
})

/** What one may say of a product in a word. */
export const reviewLabels = [...goodsLabels, '包装完好', '性价比高'].map((name, i) => ({ id: i + 1, name }))

/** `labels`: their ids, joined by "," */
export function writeReview(user: User, product: number, { content, labels, images }: Record<string, any>) {
  const chosen = String(labels ?? '').split(',')
  written.unshift({
    product,
    user,
    content,
    labels: reviewLabels.filter(({ id }) => chosen.includes(String(id))).map(({ name }) => name),
    images,
  })
}

export function reviewsOf(id: unknown) {
  const count = counts[Number(id)] ?? 0
  const mallItem = mallOfferOf(id)?.product
  const isProduct = !!(productOf(id) ?? mallItem)
  const said = !isProduct ? courseTexts : mallItem && mallItem.category !== books ? thingTexts : bookTexts
  const own = written.filter(({ product }) => product === Number(id))
  const reviews = [
    ...own.map(({ user: { avatar, nickname }, content }) => ({ avatar, nickname, unit_school: '', content })),
    ...Array.from({ length: count }, (_, i) => {
      const [nickname, unit_school] = people[i % people.length]!
      return {
        avatar: picture('avatar', nickname[0]!),
        nickname,
        unit_school,
        content: said[i % said.length]!,
      }
    }),
  ].map((review, i, all) => ({ id: all.length - i, ...review }))

  const labels = new Map(
    (isProduct ? goodsLabels : courseLabels).map((name, i) => [name, Math.floor(count / (i + 1))]),
  )
  for (const name of own.flatMap(({ labels }) => labels)) labels.set(name, (labels.get(name) ?? 0) + 1)
  return {
    reviews,
    labels: [...labels].map(([label_name, num]) => ({ label_name, num })).filter(({ num }) => num),
  }
}
