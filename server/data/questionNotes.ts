import { companions, regulars, sampleUser, type User } from '../users'
import { pastTime } from './dates'
import { type Note, noteBoard, type Writing, written } from './noteBoards'
import { questionOf } from './questions'

/** A note of exactly a hundred characters. The app shows such a note in full, and folds any longer note. */
const hundred =
  '整理一下这类题的思路：先看题干问的是“首先”还是“最主要”，再排除明显错误的选项。抢救类的题按气道、呼吸、循环的顺序想；健康教育类的题看病人是不是听得懂、做得到。我按这个方法做了一周，错题少了一大半。'

/**
 * Texts of notes that fit any question. There are as many texts as questions in `annotated`, so that no user writes the
 * same text on two of these questions.
 */
const texts: Writing[] = [
  [hundred, '这个顺序好用，先试一周。'],
  '我的办法分三步：先用自己的话把题干说一遍，说不清就是没读懂；再给五个选项各评一句，能评出三个以上才算会；最后想想换个问法答案变不变。刚开始一道题要两三分钟，练熟以后半分钟就够，做过的题也不再反复错了。推荐试试。',
  '第二次做又错了，这次把错的原因写在本子上。',
  ['这个点去年也考过，换了个问法。', '谢谢提醒！', '是在哪一科里考的？'],
  '同意解析，我们科里也是这样处理的。',
  '先遮住选项自己答，再看选项，就不会被带偏。',
  ['我是用排除法做的，剩下两个再回题干里找根据。', '我也是这样。'],
  '抄在便签上贴更衣柜了，换衣服时看一眼。',
  '带教老师查房时刚好问过，一下就记住了。',
  '解析多看两遍，错的选项为什么错也要会说。',
  ['昨天小组抽背抽到这题，三个人对了一个。', '哈哈，对的那个是不是你？'],
  '题不难，难在看清楚它问什么。',
  '考前再回来看一遍，先做个记号。',
  '做完去翻了书，书上也是这么写的。',
  '第一遍错、第二遍对，第三遍准备讲给同事听。',
  '题干读慢一点，答案其实就在里面。',
  ['有人一起背这个考点吗？', '我，今晚九点。'],
  '蒙对的也要看解析，不然下次还是蒙。',
  '把解析念出声，比默看三遍记得牢。',
  '下夜班做的，居然对了，给自己加个鸡腿。',
  ['这题我在模考里也遇到过。', '我也是，当时还选错了。'],
  '先收藏，周末和同类的题放在一起看。',
  '用自己的话写一遍解析，写不出来就是没懂。',
]

/** The ids of the questions on which all users in `regulars` have written notes. */
const annotated = Array.from({ length: 23 }, (_, i) => 2 + 2 * i)

/**
 * The text of the sample user's note on a question: the question's knowledge point, or else the beginning of its
 * analysis.
 */
function gistOf(question: number) {
  const { knowledge_point, analyze } = questionOf(question)!
  if (knowledge_point) return String(knowledge_point)
  const [first = '', second = ''] = String(analyze).split('。')
  return first.length < 12 ? `${first}。${second}。` : `${first}。`
}

/**
 * The users who have written notes on a question: everybody in `regulars` if the question is in `annotated`. Other
 * questions only have notes by users without a phone number, who exist just to fill lists.
 */
function authorsFor(question: number): User[] {
  const others = regulars.filter(user => user !== sampleUser)
  if (annotated.includes(question)) return [...others.slice(0, 3), sampleUser, ...others.slice(3)]
  return [...others.filter(({ mobile }) => !mobile), ...companions.slice(0, 4)]
}

/** The notes that users have written on questions, with likes and replies. */
export const questionNotes = noteBoard(question => {
  const authors = authorsFor(question)
  return authors.map((author, i) => {
    const [text, ...answers] = [texts[(i + Math.floor(question / 2)) % texts.length]!].flat()
    return {
      ...written(author, author === sampleUser ? gistOf(question) : text!),
      object_id: question,
      create_time: pastTime(1 + ((question * 7 + i) % 60)).slice(0, 10),
      likes: (i * 5) % 9,
      likedBy: new Set(),
      replies:
        author === sampleUser
          ? []
          : answers.map((content, n) => written(authors[(i + n + 1) % authors.length]!, content)),
    }
  })
})

/** All notes by a user, the newest first. The loop is needed because sample notes are only made when `on` is called. */
export function notesBy(author: User): Note[] {
  for (const id of annotated) questionNotes.on(id)
  return questionNotes
    .all()
    .filter(note => note.author === author)
    .sort((a, b) => b.create_time.localeCompare(a.create_time) || b.id - a.id)
}

export const notedQuestions = (user: User): number[] => [
  ...new Set(notesBy(user).map(({ object_id }) => object_id)),
]
