import { remembered } from '../respond'
import { regulars, sampleUser, type User } from '../users'
import { courseOf } from './courses'
import { pastTime, timeText } from './dates'
import { chapters, type Question, questionOf } from './questions'

interface Explanation {
  explain: string
  explain_image?: string
  explain_video?: string
}

/** The teachers' explanations, by question. */
const explained: Record<number, Explanation> = {
  1: {
    explain:
      '心肌梗死的题先找“首先”两个字。发病早期每多走一步路，心肌就多耗一份氧，所以卧床和吸氧永远排在检查、饮食和宣教前面。心电图的看法我画在图里，正常的波形见视频，两边对照着看。',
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
    explain: '膝反射是最早亮的黄灯，呼吸变慢是红灯。每次用硫酸镁前三看：膝反射、呼吸、尿量。',
  },
  16: { explain: '并发症有四个：出血、穿孔、梗阻、癌变。问“最常见”选出血，问“最严重”再想穿孔。' },
  18: { explain: '胃在饭后疼，因为酸正往溃疡上浇；十二指肠在空腹疼，吃了东西就把酸吸住了。' },
  20: { explain: '呕血时最怕呛进气管，所以头偏向一侧排在第一位；抬高下肢是为了让血先供应脑和心。' },
  21: {
    explain:
      '把表现分成两篮子：血回不去的（脾大、腹水、侧支循环）和肝不干活的（蜘蛛痣、肝掌、黄疸）。题目问哪一篮就从哪一篮里选。',
  },
  22: { explain: '四个时间从短到长记：铺好的盘4小时，打开的包24小时，没打开的布包7天。' },
  23: { explain: '按到5～6厘米，大约是一部手机的宽度。太浅打不出血，太深会伤到肋骨。' },
  25: {
    explain: '肾上腺素一种药解决两件事：收缩血管升血压，松开支气管让人喘上气。激素起效慢，只能排在它后面。',
  },
  26: { explain: '200毫升、2小时、38～40℃，三个数一起记。灌之前先证实胃管在胃里，这一步也常考。' },
  27: {
    explain:
      '关键是“皮肤完整”四个字。皮肤没破就是1期，破了表皮和真皮是2期，看见脂肪是3期，看见骨头和肌腱是4期。',
  },
  29: { explain: '单人、双人都是30比2，成人只有这一个答案。儿童双人操作才是15比2，别混。' },
  30: { explain: '诊断不用对，因为给药只认人和药。多出来的“有效期”是从七对变成八对时加上的。' },
  31: {
    explain: '稽留就是“赖着不走”，一直在39～40℃，一天的波动不到1℃。波动大、却始终降不到正常的是弛张热。',
  },
  32: { explain: '烧伤按时间考：48小时内是休克，之后是感染，最后才是瘢痕。先看题干给的是第几天。' },
  33: { explain: '阑尾炎的疼会“搬家”，从肚脐周围搬到右下腹就不走了。看到“转移性”三个字就能选。' },
  35: { explain: '漏出来的脑脊液要让它流，堵住就会带着细菌倒流回颅内。所以不堵、不冲、不滴药。' },
  36: { explain: '窒息几分钟就会要命，所以床旁一定放气管切开包。手足抽搐和甲亢危象都来得晚一些。' },
  37: { explain: '专有体征是别的伤不会有的：畸形、反常活动、骨擦音。疼和肿，扭伤也会有。' },
  38: { explain: '月份减3，日子加7。3月减3不够减，就用加9：3＋9＝12，8＋7＝15。' },
  39: { explain: '四个原因按多少排：宫缩乏力、胎盘因素、软产道裂伤、凝血障碍。摸到子宫软，就是第一个。' },
  41: { explain: '五项各看一眼：心率满分2分，其余四项都只做到一半，各1分，加起来6分。' },
  42: { explain: '1岁到1岁半，和孩子学会走路的时间差不多。会走了，前囟也就关上了。' },
  43: { explain: '出生当天两针：左臂卡介苗，右臂乙肝。其他疫苗都要等满月以后。' },
  47: { explain: '打了胰岛素没按时吃饭，血糖就会掉下来。所以交代病人：针在手上，饭在桌上。' },
  50: { explain: '少尿时钾排不出去，钾高了心脏会停。所以少尿期不吃香蕉、橘子，也不输库存血。' },
}

/** Questions with ids above 1000 repeat others: question 1001 is question 1 again, and has the same explanation. */
const explanationOf = (question: number) => explained[question % 1000]

export const explainOf = (question: number) => explanationOf(question)?.explain ?? ''

/** The ids of the exam questions that the sample user has asked teachers about, the latest last. */
const longList = [...Array.from({ length: 34 }, (_, i) => 74 - i), 2]

/** What sample users write when they ask about a question. Each text serves for several questions. */
const wordings = [
  '有两个选项我都觉得对，考试时应该怎么排除？',
  '题干里哪个词是关键？我每次都看漏。',
  '这道题我做错两次了，有没有好记的方法？',
  '临床上也是先做这一步吗？想知道为什么。',
  '如果题目换一种问法，答案会变吗？',
]

const wordingOf = (question: number) =>
  question === 2
    ? '夜间阵发性呼吸困难不是更典型吗，为什么最早出现的是劳力性呼吸困难？'
    : wordings[question % wordings.length]!

/** What a user has asked teachers about exam questions, by the id of the exam question. The newest comes last. */
const asked = (user: User) =>
  remembered(user, 'doubts', () => {
    const questions = user === sampleUser ? longList : regulars.indexOf(user) % 4 === 1 ? [1, 2] : []
    const time = pastTime(1 + 3 * regulars.indexOf(user))
    return new Map(questions.map(id => [id, { text: wordingOf(id), time }]))
  })

function teacherAnswer(question: number) {
  const answer = explanationOf(question)
  return answer && { id: question, exam_id: question, explain_image: '', explain_video: '', ...answer }
}

export function doubtOn(user: User, question: number) {
  const own = asked(user).get(question)
  return { dl: own ? { question: own.text } : null, info: teacherAnswer(question) ?? null }
}

export const ask = (user: User, question: number, text: string) =>
  asked(user).set(question, { text, time: timeText() })

/** An entry in a list of asked questions. `id` is the entry's own id, not the question's. */
export interface Doubt {
  id: number
  question: Question
}

export const askedBy = (user: User): Doubt[] =>
  [...asked(user).keys()].reverse().map(id => ({ id: 6000 + id, question: questionOf(id)! }))

/** The Q&A bank: all questions that teachers have explained. */
export const answeredDoubts: Doubt[] = Object.keys(explained)
  .map((id, i) => ({ id: i + 1, question: questionOf(Number(id))! }))
  .reverse()

export const chaptersHolding = (question: number) =>
  chapters.filter(({ questions }) => questions.some(({ id }) => id === question))

/** Where a question occurs. `names`: the question banks that contain it, `alias`: its chapters, as "bank-chapter". */
export function banksOf(question: number) {
  const names = chaptersHolding(question).map(
    ({ course_id, name }) => [courseOf(course_id)!.title, name] as const,
  )
  return {
    names: [...new Set(names.map(([bank]) => bank))],
    alias: names.map(([bank, chapter]) => `${bank}-${chapter}`),
  }
}

/** The entries that have the keyword in the question's text, or in the name of its question bank or chapter. */
export const matching = <T extends { question: Question }>(entries: T[], keyword: unknown) =>
  entries.filter(({ question }) =>
    [question.name, ...banksOf(question.id).alias].some(text => text.includes(String(keyword ?? '').trim())),
  )

/** The users who have asked about a question. The one who asked last comes first. */
export const askers = (question: number) =>
  regulars
    .flatMap(user => {
      const own = asked(user).get(question)
      const { avatar, nickname } = user
      return own ? [{ avatar, nickname, create_time: own.time.slice(0, 16) }] : []
    })
    .sort((one, other) => other.create_time.localeCompare(one.create_time))
