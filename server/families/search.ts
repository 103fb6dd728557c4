import { courseOf, mayUse } from '../data/courses'
import { materials } from '../data/materials'
import { rewardTask } from '../data/pointsTasks'
import { questionOf, questionsFor } from '../data/questions'
import { searchable } from '../data/searchable'
import { subjectOf } from '../data/subjects'
import { isPicture } from '../data/uploads'
import { answer, morePages, refuse, success } from '../respond'

/** The id of a question bank. Only users who own this bank can star the questions that they find by searching. */
const bank = 101

const found = (keyword: string) =>
  searchable.flatMap(({ stem, options = [] }, i) =>
    [stem, ...options].some(text => text.includes(keyword)) ? [questionOf(i + 1)!] : [],
  )

/** A picture with fewer bytes than this can't be a photo of a text. */
const unreadable = 1000

/**
 * The search for questions. A keyword is answered with the questions that contain it, a photo with the text on it. As
 * this sample server can't read photos, it sends the text of any sample question. GET doesn't search: it tells whether
 * the user has the question bank that is needed for starring questions.
 */
answer('search/exams', ({ fields, user, request }) => {
  const { file, keyword } = fields
  if (file instanceof File) {
    if (!isPicture(file.type) || file.size < unreadable) return refuse('没有识别到文字，请重新拍摄')
    const { stem } = searchable[file.size % searchable.length]!
    return success({ keyword: stem.slice(0, 24) })
  }
  if (request.method === 'GET') {
    const { id, cover_img } = courseOf(bank)!
    return success({
      course: { id, cover_img },
      info: {
        basic_title: subjectOf(user.subject)?.title ?? '',
        buy_status: mayUse(user, bank) ? 1 : 0,
      },
    })
  }
  if (!keyword) return refuse('请输入关键词')
  const { lists, more } = morePages(found(String(keyword)), fields)
  return success({ lists: questionsFor(user, lists), more })
})

answer(
  'search/index',
  () =>
    success({
      keywords: [],
      lists: materials
        .filter(({ badge_type }) => badge_type)
        .slice(0, 6)
        .map(({ id, title, label, read_num, badge_type }) => ({ id, title, label, read_num, badge_type })),
    }),
  'guest',
)

answer(
  'search/search_list',
  ({ fields, user, guest }) => {
    if (!guest) rewardTask(user, 'search')
    const hits = materials.filter(({ title }) => title.includes(String(fields.keyword)))
    // Several articles can be about the same question, which is listed only once.
    const { lists, more } = morePages(
      hits.filter(({ quiz }, i) => !quiz || hits.findIndex(other => other.quiz === quiz) === i),
      fields,
    )
    return success({
      lists: lists.map(({ id, title, quiz }) => ({
        id,
        title,
        ...(quiz && { option: quiz.map((text, i) => ({ name: 'ABCD'[i], text })) }),
      })),
      more,
    })
  },
  'guest',
)
