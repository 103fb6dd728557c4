import { regulars, type User } from '../users'
import { dayText } from './checkins'
import { type Note, newId, noteBoard } from './noteBoards'
import { questionOf } from './questions'

const schools = ['市第一人民医院', '江南护理职业学院', '', '妇幼保健院']

/** A hundred characters: the longest text that stays unfolded. */
const hundred =
  '整理一下这类题的思路：先看题干问的是“首先”还是“最主要”，再排除明显错误的选项。抢救类的题按气道、呼吸、循环的顺序想；健康教育类的题看病人是不是听得懂、做得到。我按这个方法做了一周，错题少了一大半。'

const texts = [
  hundred,
  `${hundred}试试看！`,
  '题干里的时间和诱因圈出来，答案就出来一半。',
  '记口诀：右心衰看体循环，左心衰看肺循环。',
  '同意解析，我们科里也是这样处理的。',
  '第二次做又错了，关键在“首先”两个字。',
]

const answers = ['谢谢，终于分清了！', '口诀收下了，晚上夜班背。', '补充一句：这个点去年也考过。']

/** Questions on which everybody has written notes. */
const annotated = Array.from({ length: 23 }, (_, i) => 2 + 2 * i)

/** What the user wrote down: the point, or how the analysis begins. */
function gistOf(question: number) {
  const { knowledge_point, analyze } = questionOf(question)!
  return String(knowledge_point || `${String(analyze).split('。')[0]}。`)
}

/** Each of the others has written one note; the user, too, on some questions. */
function seeds(user: User, question: number): Note[] {
  const authors = regulars.filter(({ id }) => id !== user.id)
  if (annotated.includes(question) && regulars.includes(user)) authors.splice(3, 0, user)
  return authors.map((author, i) => ({
    id: newId(),
    object_id: question,
    member_id: author.id,
    nickname: author.nickname,
    unit_school: schools[author.id % schools.length]!,
    avatar: author.avatar,
    create_time: dayText(new Date(), -1 - ((question * 7 + i) % 60)),
    content: author === user ? gistOf(question) : texts[(i + question) % texts.length]!,
    like_num: (i * 5) % 9,
    like_status: 0,
    replies: answers.slice(0, i % 4).map((content, n) => {
      const { id, nickname } = authors[(i + n + 1) % authors.length]!
      return { id: newId(), content, member_id: id, nickname }
    }),
  }))
}

/** Candidates' notes on questions. */
export const questionNotes = noteBoard('question notes', seeds)

/** What a person has written, newest first, as far as the user knows of it. */
export function notesBy(user: User, author: number): Note[] {
  for (const id of annotated) questionNotes.on(user, id)
  return questionNotes
    .all(user)
    .filter(({ member_id }) => member_id === author)
    .sort((a, b) => b.create_time.localeCompare(a.create_time) || b.id - a.id)
}

/** Questions that the user has written notes on. */
export const notedQuestions = (user: User): number[] => [
  ...new Set(notesBy(user, user.id).map(({ object_id }) => object_id)),
]
