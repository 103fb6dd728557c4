import { remembered } from '../answers'
import { regulars, sampleUser, type User } from '../users'
import { timeText } from './checkins'
import { courseOf } from './courses'
import { chapters, type Question, questionOf } from './questions'

interface Explanation {
  explain: string
  explain_image?: string
  explain_video?: string
}

/** What teachers explained, by question. */
const explained: Record<number, Explanation> = {
  1: {
    explain:
      '心肌梗死的题先找“首先”两个字。发病早期每多走一步路，心肌就多耗一份氧，所以卧床和吸氧永远排在检查、饮食和宣教前面。心电图的看法我画在图里，抢救的顺序见视频。',
    explain_image: '/files/media/ecg.svg',
    explain_video: '/files/media/ecg.webm',
  },
  7: {
    explain:
      '很多同学把“湿啰音”也选上了。记住一句话：左心衰竭看肺，右心衰竭看体循环。血回不来，就堵在颈静脉、肝脏和下肢。',
  },
  15: {
    explain: `这道题很长，但只考两件事：第一，患者是哪一型呼吸衰竭；第二，家属做错了什么。

先看血气。PaO₂ 52mmHg，低于60；PaCO₂ 64mmHg，高于50。两个都不正常，所以是Ⅱ型呼吸衰竭。慢阻肺急性加重的题，十道里有九道是它。

再看为什么不能吸高浓度的氧。正常人靠二氧化碳刺激呼吸。慢阻肺的患者体内二氧化碳多年都高，中枢已经“听不见”它了，只剩下缺氧还能提醒身体去呼吸。这时把氧流量从1.5升调到6升，缺氧解除了，呼吸也就懒下来，二氧化碳越积越多，人就睡过去了。

所以题干里的每一个词都是线索：“言语不清”“随即入睡”是意识改变，“呼吸12次/分，浅慢”是通气不足，“面色潮红，皮肤温暖多汗”是二氧化碳使血管扩张。四条放在一起，就是二氧化碳麻醉，也叫肺性脑病。

最迷惑人的是“指脉氧96%”。它只告诉你氧够不够，不告诉你二氧化碳排没排出去。看到它就选“正常入睡”，是这道题错得最多的地方。

处理的顺序也要会写：先把氧流量调回1～2L/min，再唤醒患者、保持呼吸道通畅，同时报告医生、复查血气，准备无创通气。最后别忘了告诉家属：氧流量是治疗，不能自己调。

下次再遇到这么长的病例，先读最后一句，知道它问什么，再回头找血气和生命体征，一分钟就够了。`,
  },
  17: {
    explain:
      '酸性环境里氨变成铵，不容易被吸收；碱性环境正好相反。肥皂水是碱性的，所以禁用。考试里看到“肝性脑病＋灌肠”，直接找肥皂水。',
  },
  19: { explain: '吗啡会让Oddi括约肌收紧，胰液更出不去。哌替啶要和阿托品一起用，也是这个道理。' },
  24: {
    explain:
      '把右心想成一个杯子：左侧卧、头低脚高，空气浮在右心室的尖上，离肺动脉的口最远。图上的箭头就是气泡走的路。',
    explain_image: '/files/drawn/teacher/%E7%A9%BA%E6%B0%94%E6%A0%93%E5%A1%9E.svg',
  },
  28: { explain: '“首先”考的是顺序。血还在往里输，做什么都没有用，所以先停，再保留静脉通路。' },
  34: { explain: '口诀：三三三、五六七，十三十三会阴一，五七十三二十一。双上肢是5＋6＋7＝18。' },
  40: {
    explain: '膝反射是最早亮的黄灯，呼吸变慢是红灯。每次用硫酸镁前三看：膝反射、呼吸、尿量。演示见视频。',
    explain_video: '/files/media/ecg.webm',
  },
}

/** Questions that teachers answered in short. */
const shortly = [
  16, 18, 20, 21, 22, 23, 25, 26, 27, 29, 30, 31, 32, 33, 35, 36, 37, 38, 39, 41, 42, 43, 47, 50,
]

for (const id of shortly) {
  const { knowledge_point, analyze } = questionOf(id)!
  explained[id] = { explain: `抓住题干里的关键词就不会错。${knowledge_point || analyze}` }
}

/** Questions come again in later rounds of the bank, and so does what was explained. */
const explanationOf = (question: number) => explained[question % 1000]

export const explainOf = (question: number) => explanationOf(question)?.explain ?? ''

/** What the sample user asked over the months. */
const longList = [...Array.from({ length: 34 }, (_, i) => 74 - i), 2]

const wordings = [
  '夜间阵发性呼吸困难不是更典型吗，为什么最早出现的是劳力性呼吸困难？',
  '这几个选项我都觉得对，考试时应该怎么排除？',
  '书上和解析说的不一样，以哪个为准？',
  '题目改成“其次”的话，应该选哪一个？',
]

/** What a user asked, by question, the newest last. */
const asked = (user: User) =>
  remembered(user, 'doubts', () => {
    const questions = user === sampleUser ? longList : regulars.indexOf(user) % 4 === 1 ? [1, 2] : []
    return new Map(questions.map(id => [id, wordings[id % wordings.length]!]))
  })

function teacherAnswer(question: number) {
  const answer = explanationOf(question)
  return answer && { id: question, exam_id: question, explain_image: '', explain_video: '', ...answer }
}

export function doubtOn(user: User, question: number) {
  const own = asked(user).get(question)
  return { dl: own ? { question: own } : null, info: teacherAnswer(question) ?? null }
}

export const ask = (user: User, question: number, text: string) => asked(user).set(question, text)

/** An entry of the lists of asked questions has an id of its own. */
export interface Doubt {
  id: number
  question: Question
}

export const askedBy = (user: User): Doubt[] =>
  [...asked(user).keys()].reverse().map(id => ({ id: 6000 + id, question: questionOf(id)! }))

/** The Q&A bank: all that teachers answered. */
export const answered: Doubt[] = Object.keys(explained)
  .map((id, i) => ({ id: i + 1, question: questionOf(Number(id))! }))
  .reverse()

/** The chapters that hold a question. */
export const holding = (question: number) =>
  chapters.filter(({ questions }) => questions.some(({ id }) => id === question))

/** The banks that hold a question; `alias` names the chapters, too. */
export function banksOf(question: number) {
  const names = holding(question).map(({ course_id, name }) => [courseOf(course_id)!.title, name] as const)
  return {
    names: [...new Set(names.map(([bank]) => bank))],
    alias: names.map(([bank, chapter]) => `${bank}-${chapter}`),
  }
}

/** Those whose stem, bank or chapter holds a text. */
export const found = <T extends { question: Question }>(entries: T[], keyword: unknown) =>
  entries.filter(({ question }) =>
    [question.name, ...banksOf(question.id).alias].some(text => text.includes(String(keyword ?? '').trim())),
  )

/** Who asked about a question, the newest first. */
export const askers = (question: number) =>
  regulars
    .filter(user => asked(user).has(question))
    .map(({ avatar, nickname }, i) => ({ avatar, nickname, create_time: timeText(3 * i + 1).slice(0, 16) }))
