import { picture } from '../pictures'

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

/** Courses that somebody has written about, and how often. */
const counts: Record<number, number> = { 101: 14, 104: 27, 105: 2, 203: 6 }

export function reviewsOf(courseId: unknown) {
  const count = counts[Number(courseId)] ?? 0
  const reviews = Array.from({ length: count }, (_, i) => {
    const [nickname, unit_school] = people[i % people.length]!
    return {
      id: i + 1,
      avatar: picture('avatar', nickname[0]!),
      nickname,
      unit_school,
      content: texts[i % texts.length]!,
    }
  })
  const labels = ['讲解清晰', '题目全面', '重点突出', '性价比高']
    .map((label_name, i) => ({ label_name, num: Math.floor(count / (i + 1)) }))
    .filter(({ num }) => num)
  return { reviews, labels }
}
