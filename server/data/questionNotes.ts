import { companions, regulars, sampleUser, type User } from '../users'
import { dayText } from './checkins'
import { type Note, noteBoard, written } from './noteBoards'
import { questionOf } from './questions'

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

/** What the sample user wrote down: the point, or how the analysis begins. */
function gistOf(question: number) {
  const { knowledge_point, analyze } = questionOf(question)!
  return String(knowledge_point || `${String(analyze).split('。')[0]}。`)
}

/** Each of the regulars has written one note on those; on other questions it is people whom nobody signs in as. */
function authorsFor(question: number): User[] {
  const others = regulars.filter(user => user !== sampleUser)
  if (annotated.includes(question)) return [...others.slice(0, 3), sampleUser, ...others.slice(3)]
  return [...others.filter(({ mobile }) => !mobile), ...companions.slice(0, 4)]
}

/** Candidates' notes on questions. */
export const questionNotes = noteBoard(question => {
  const authors = authorsFor(question)
  return authors.map((author, i) => ({
    ...written(author, author === sampleUser ? gistOf(question) : texts[(i + question) % texts.length]!),
    object_id: question,
    create_time: dayText(new Date(), -1 - ((question * 7 + i) % 60)),
    likes: (i * 5) % 9,
    likedBy: new Set(),
    replies: answers
      .slice(0, i % 4)
      .map((content, n) => written(authors[(i + n + 1) % authors.length]!, content)),
  }))
})

/** What somebody has written, newest first. */
export function notesBy(author: User): Note[] {
  for (const id of annotated) questionNotes.on(id)
  return questionNotes
    .all()
    .filter(note => note.author === author)
    .sort((a, b) => b.create_time.localeCompare(a.create_time) || b.id - a.id)
}

/** Questions that the user has written notes on. */
export const notedQuestions = (user: User): number[] => [
  ...new Set(notesBy(user).map(({ object_id }) => object_id)),
]
