/*
 * Keeps the community's questions in one list in memory, which a start callback fills from the
 * seeds and `ask` adds to. The seeds get the ids 501 to 512 by position, and the answers look up
 * their number by the same offset, so both must change together: question 502 is the second seed,
 * with 7 answers.
 */
import { atStart } from '../answers'
import { regulars, sampleUser, type User } from '../users'
import { timeText } from './checkins'
import { writings } from './news'
import { newId, noteBoard } from './noteBoards'

interface CommunityQuestion {
  id: number
  asker: User
  content: string
  create_time: string
}

/** What is asked, and how many answers it has. */
const seeds: [content: string, answers: number][] = [
  ['在病房工作三年，中专学历，今年能报护师吗？需要单位开什么证明？', 30],
  ['心衰的左右心表现老是记混，大家有什么口诀？', 7],
  ['倒班的同学都是什么时间刷题的？', 3],
  ['儿科的生长发育数字太多了，背了又忘怎么办？我已经抄了三遍，做题时还是会把出牙和囟门闭合的时间弄反。', 12],
  ['第一次参加人机对话考试，可以带草稿纸吗？', 0],
  ['模拟考总在六十分上下，还剩三个月来得及吗？', 5],
  ['静脉补钾的浓度和速度有没有好记的方法？', 4],
  ['外省工作，户口在老家，应该在哪里报名？', 2],
  ['有没有一起打卡的小组？', 6],
  ['药理和基护先看哪一门？', 1],
  ['准考证照片和现在发型不一样要紧吗？', 3],
  ['成绩单丢了还能补办吗？', 2],
]

let questions: CommunityQuestion[] = []
atStart(() => {
  // Replaces the whole list, so questions added with `ask` are gone after this has run.
  questions = seeds.map(([content], i) => ({
    id: 501 + i,
    asker: i === 1 || i === 6 ? sampleUser : regulars[(i % (regulars.length - 1)) + 1]!,
    content,
    create_time: timeText(i + 1).slice(0, 16),
  }))
})

/**
 * Accepts the id as text, too. Something that isn't a number becomes NaN, which equals no id, so
 * the result is undefined.
 */
export const communityQuestionOf = (id: unknown) => questions.find(question => question.id === Number(id))

/** Newest first; those of one user, or all. */
export const questionsBy = (asker?: User) => questions.filter(question => !asker || question.asker === asker)

export function ask(asker: User, content: string) {
  // Put in front, because `questionsBy` filters without sorting.
  questions.unshift({ id: newId(), asker, content, create_time: timeText().slice(0, 16) })
}

const texts = [
  '可以的，我去年就是这样报上的，记得提前找人事科开工作年限证明。',
  '先做题再看书，错在哪里就补哪里，比从头背到尾快得多。',
  '我都是早班前二十分钟，地铁上做完一组，晚上只看错题。',
  '同问！先占个位置，等一个过来人。',
  '左心衰看肺，右心衰看体：咳、喘、粉红色泡沫痰是左；颈静脉怒张、肝大、脚肿是右。\n把这两句贴在更衣柜上，一周就记住了。',
]

/** Answers to the community's questions. */
export const communityAnswers = noteBoard(about => writings(about, texts, seeds[about - 501]?.[1] ?? 0))
