import { picture } from '../pictures'
import { dayText } from './dates'
import { articles } from './newsArticles'
import { noteBoard, writings } from './noteBoards'

interface News {
  id: number
  category: number
  title: string
  create_time: string
  read_num: number
  image: string
  /** What a tap on the news opens. 0: an article in the app, 1: the web page `url` */
  type: number
  url: string
  content: string
}

/** The third category has no news yet, so its list in the app is empty. */
export const newsCategories = [
  { id: 1, name: '考试政策' },
  { id: 2, name: '备考经验' },
  { id: 3, name: '行业观察' },
]

const firstId = 301

/** One article a day, the newest first. */
export const news: News[] = articles.map(({ category, title, text = '', url = '' }, i) => ({
  id: firstId + i,
  category,
  title,
  create_time: dayText(new Date(), -i),
  read_num: 18_640 - 790 * i,
  image: picture('course', newsCategories[category - 1]!.name),
  type: text ? 0 : 1,
  url,
  content: typeof text === 'string' ? text : text.map(paragraph => `<p>${paragraph}</p>`).join(''),
}))

export const newsOf = (id: unknown) => news.find(item => item.id === Number(id) && item.content)

/** The comments that users write under news articles. */
export const newsComments = noteBoard(about => {
  const age = about - firstId
  return writings(about, articles[age]?.comments ?? [], age)
})
