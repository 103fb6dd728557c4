import { picture } from '../pictures'
import { productOf } from './goods'

const people = [
  ['小雨点', '市第一人民医院'],
  ['护士小周', '省中医院'],
  ['阿敏', ''],
  ['备考的晴天', '护理职业学院'],
  ['大白', '妇幼保健院'],
  ['橙子', ''],
  ['静静静', '社区卫生服务中心'],
] as const

const texts = [
  '解析写得很细，不懂的地方看一遍就明白了，比自己翻书快多了。',
  '每天下夜班做四十道，三个月下来错题少了一大半。',
  '老师讲得清楚，重点都划出来了，推荐给科室的同事一起学。',
  '考过了！真题里好几道都练到过。',
  '界面清爽，做题记录随时能接着做。',
]

const goodsTexts = [
  '大小刚好放进白大褂口袋，等电梯的时候也能翻两页。',
  '纸张厚实，印得清楚，字不小，晚上看也不累。',
  '发货快，第二天就到了，包装也很好。',
  '给科室的实习生也买了一本，都说好用。',
]

const courseLabels = ['讲解清晰', '题目全面', '重点突出', '性价比高']
const goodsLabels = ['小巧方便', '印刷清晰', '发货快']

/** Courses and products that somebody has written about, and how often. */
const counts: Record<number, number> = { 101: 14, 104: 27, 105: 2, 203: 6, 501: 12, 503: 3 }

export function reviewsOf(id: unknown) {
  const count = counts[Number(id)] ?? 0
  const isProduct = !!productOf(id)
  const said = isProduct ? goodsTexts : texts
  const reviews = Array.from({ length: count }, (_, i) => {
    const [nickname, unit_school] = people[i % people.length]!
    return {
      id: i + 1,
      avatar: picture('avatar', nickname[0]!),
      nickname,
      unit_school,
      content: said[i % said.length]!,
    }
  })
  const labels = (isProduct ? goodsLabels : courseLabels)
    .map((label_name, i) => ({ label_name, num: Math.floor(count / (i + 1)) }))
    .filter(({ num }) => num)
  return { reviews, labels }
}
