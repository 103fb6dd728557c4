/*
 * Combines two sources into the reviews of a course or product: sample reviews assembled on each
 * call from fixed texts and authors, and reviews that users submit, held in memory in `written`.
 * writeReview stores a submission with its label ids already turned into names. reviewsOf then
 * puts these submissions before the samples and adds their labels to the starting label counts.
 * The atStart callback empties `written`, so submissions don't carry over.
 */
import { atStart } from '../respond'
import { companions, regulars, type User } from '../users'
import { productOf } from './goods'
import { mallOfferOf } from './mallItems'
import { placeNameOf } from './profiles'

/** The users who write the sample reviews. Each writes at most one review of a product. */
const authors = [...regulars.filter(({ mobile }) => !mobile), ...companions]

/**
 * The largest entry in `counts`, 27, equals the number of texts here, so no course shows a sample
 * text twice. With a higher count, reviewsOf would start again from the first text.
 */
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
  '错题会自动收在一起，考前一周只看错题就够了。',
  '地铁上学一会儿，到站正好学完一节。',
  '以前最怕计算题，跟着解析算了几遍就不怕了。',
  '题目出得像真题，不是随便凑的。',
  '科里三个人一起学，互相抽背，效果不错。',
  '孩子睡了以后学一会儿，进度自动记着，很省心。',
  '模考分数从五十多涨到八十，心里有底了。',
  '字大，晚上看眼睛不累。',
  '发现一处笔误，反馈以后第二天就改了。',
  '收藏功能好用，拿不准的先收起来，周末再看。',
  '儿科部分比我自己的书讲得清楚。',
  '毕业五年重新捡起来，从第一章开始学也跟得上。',
  '题量刚好，每天二十道，不觉得累。',
  '内容没有废话，考什么讲什么。',
  '同事推荐的，用了半个月，准备推荐给下一个同事。',
  '妇产科一直是弱项，反复练了三遍，终于分得清了。',
  '换了手机，做过的题都还在。',
]

const bookTexts = [
  '大小刚好放进白大褂口袋，等电梯的时候也能翻两页。',
  '纸张厚实，印得清楚，晚上看也不累。',
  '给科室的实习生也买了一份，都说好用。',
  '重点划得准，和老师讲的对得上。',
  '发货快，第二天就到了，边角没有压坏。',
  '内容比想象的全，考完上班也用得着。',
  '拿到就翻了一遍，表格特别省时间。',
  '字号不小，四十岁的眼睛也能看。',
  '每页最后留了空白，可以自己补笔记。',
  '带去自习室，不用背大部头了。',
  '和题库配着用，错一道翻一页。',
  '常考的数值都列全了。',
  '买来送给带教的学生，她说比课本好懂。',
  '便宜又实用，推荐。',
  '封面有覆膜，沾了水一擦就干。',
  '考前一晚就靠它过了一遍。',
  '想查什么马上翻到。',
  '有几页的图可以再大一点，其他都好。',
  '夜班空下来看两页，不知不觉看完了。',
  '装订牢，翻了一个月没掉页。',
  '口诀编得顺，读几遍就记住了。',
  '第二次买了，上一本被同事借走没还。',
  '比自己打印的资料强，重点用颜色分开了。',
]

const thingTexts = [
  '做工不错，和图片上一样，科里同事都来问链接。',
  '上班天天在用，一个月了没出问题。',
  '小巧，不占地方，送人也拿得出手。',
  '发货快，包装很好。',
  '颜色比图片淡一点，更好看。',
  '包得严实，一点没磕碰。',
  '用了两个星期才来评价，确实好用。',
  '积分抵了一部分，很划算。',
  '问客服怎么用，马上就回了。',
  '给夜班的姐妹也带了一件。',
  '简单耐用，没有多余的东西。',
  '送到科室的，签收很方便。',
]

const courseLabels = ['讲解清晰', '题目全面', '重点突出', '性价比高']
const goodsLabels = ['小巧方便', '质量不错', '发货快']

/** The id of the category for books in the points mall. */
const books = 3

/** How many reviews a course or product has, by its id. */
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
  /** The names (not the ids) of the labels that the author has chosen, like "质量不错". */
  labels: string[]
  images: string
}

const written: Written[] = []
atStart(() => {
  written.length = 0
})

/** Short labels from which reviewers can choose. */
export const reviewLabels = [...goodsLabels, '包装完好', '性价比高'].map((name, i) => ({ id: i + 1, name }))

/** Saves a review. `labels` holds the ids of the chosen labels, joined by ",". */
export function writeReview(user: User, product: number, { content, labels, images }: Record<string, any>) {
  // Splitting makes the ids match whole: "3,1" selects ids 1 and 3, stored in the order of
  // reviewLabels. Unknown ids are dropped.
  const chosen = String(labels ?? '').split(',')
  // Adding at the front keeps the newest first, an order that reviewsOf passes on unchanged.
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
  // An id that is no product counts as a course, even an unknown one. Products outside the mall
  // get the book texts, like mall items in the `books` category.
  const said = !isProduct ? courseTexts : mallItem && mallItem.category !== books ? thingTexts : bookTexts
  const own = written.filter(({ product }) => product === Number(id))
  // Ids count down to 1 at the end of the list, so a new review at the front gets the highest id
  // and the older ones keep theirs.
  const reviews = [
    ...own.map(({ user: { avatar, nickname }, content }) => ({ avatar, nickname, unit_school: '', content })),
    ...authors.slice(0, count).map((author, i) => ({
      avatar: author.avatar,
      nickname: author.nickname,
      unit_school: placeNameOf(author),
      content: said[i % said.length]!,
    })),
  ].map((review, i, all) => ({ id: all.length - i, ...review }))

  // Starting counts shrink with the label's position: a course with 14 reviews gets 14, 7, 4 and
  // 3.
  const labels = new Map(
    (isProduct ? goodsLabels : courseLabels).map((name, i) => [name, Math.floor(count / (i + 1))]),
  )
  // A label missing from the starting list, like "包装完好", starts at 0 and goes to the end, because
  // a Map keeps insertion order.
  for (const name of own.flatMap(({ labels }) => labels)) labels.set(name, (labels.get(name) ?? 0) + 1)
  return {
    reviews,
    labels: [...labels].map(([label_name, num]) => ({ label_name, num })).filter(({ num }) => num),
  }
}
