import { remembered } from '../respond'
import { regulars, type User } from '../users'
import { bankQuestions, questionsOn } from './questions'

export const categories = [
  { id: 0, name: '全部' },
  { id: 1, name: '高频考点' },
  { id: 2, name: '易错辨析' },
]

interface Subject {
  title: string
  /**
   * The exam questions that the article shows: all questions that `subjectQuestions` has on this subject, and the
   * questions with these numbers in the question bank.
   */
  asked: [subject: string, ...bank: number[]]
  /** The article's text, in paragraphs. */
  text: string[]
  /** Answers to choose from. If an article has them, the search shows its title as a question with these answers. */
  quiz?: string[]
}

const subjects: Subject[] = [
  {
    title: '心力衰竭病人的体位与吸氧：为什么是端坐位、双腿下垂',
    asked: ['心力衰竭', 2, 3],
    text: [
      '端坐位、双腿下垂使回心血量减少约500ml，肺淤血随之减轻，同时膈肌下降，肺活量增加。',
      '急性肺水肿时以6～8L/min高流量吸氧，湿化瓶内加20%～30%乙醇，使泡沫表面张力下降而破裂。',
    ],
  },
  {
    title: '静脉输液速度怎么算',
    asked: ['静脉输液', 24],
    text: [
      '每分钟滴数＝液体总量（ml）×点滴系数÷输液时间（分钟）。点滴系数常为10、15、20。',
      '例：1000ml液体要在5小时内输完，点滴系数15，则1000×15÷300＝50滴/分。',
    ],
  },
  {
    title: '青霉素过敏性休克的抢救顺序',
    asked: ['青霉素过敏', 25],
    text: [
      '立即停药、平卧、就地抢救；皮下注射0.1%盐酸肾上腺素0.5～1ml，症状不缓解时每隔30分钟重复。',
      '随后吸氧、保持呼吸道通畅，遵医嘱给地塞米松、升压药；心跳骤停时立即心肺复苏。',
    ],
  },
  {
    title: '压疮的分期与护理要点',
    asked: ['压力性损伤', 27],
    text: [
      '淤血红润期解除压迫即可恢复；炎性浸润期出现紫红、硬结和水疱；溃疡期分浅度与深度。',
      '预防重在勤翻身：一般每2小时一次，必要时每30分钟一次，不可按摩发红的皮肤。',
    ],
  },
  {
    title: '胰岛素注射部位的轮换',
    asked: ['胰岛素', 47],
    text: [
      '吸收速度：腹部最快，上臂次之，大腿和臀部最慢。两次注射点至少相隔1cm。',
      '一个部位用满一周再换，可使吸收稳定，也避免皮下脂肪增生。',
    ],
  },
  {
    title: '小儿腹泻的补液原则：先快后慢、先浓后淡、见尿补钾、见惊补钙',
    asked: ['小儿补液', 44],
    text: [
      '第一日总量包括累积损失量、继续损失量和生理需要量：轻度90～120ml/kg，中度120～150ml/kg，重度150～180ml/kg。',
      '有尿或来院前6小时内排过尿即可补钾，浓度不超过0.3%，每日静脉滴注不少于6～8小时。',
    ],
  },
  {
    title: '胸腔闭式引流瓶破了怎么办',
    asked: ['胸腔闭式引流', 13],
    text: [
      '立即用两把血管钳双重夹闭胸壁引流管，再更换引流装置。',
      '引流管从胸壁脱出时，则先用手捏闭伤口处皮肤，消毒后以凡士林纱布封闭。',
    ],
  },
  {
    title: '三查八对到底对什么',
    asked: ['查对制度', 30],
    text: [
      '三查：操作前、操作中、操作后。八对：床号、姓名、药名、浓度、剂量、用法、时间、有效期。',
      '住院号、过敏史不在八对之内，是常见的干扰项。',
    ],
  },
  {
    title: '产后出血的四大原因',
    asked: ['产后出血', 39],
    text: [
      '子宫收缩乏力最常见，占70%～80%；其次为胎盘因素、软产道裂伤和凝血功能障碍。',
      '胎儿娩出后立即流出鲜红色血液，多为软产道裂伤；胎盘娩出后阵发性暗红色出血，多为宫缩乏力。',
    ],
    quiz: ['子宫收缩乏力', '胎盘因素', '软产道裂伤', '凝血功能障碍'],
  },
  {
    title: '洋地黄中毒最早的表现',
    asked: ['洋地黄'],
    text: [
      '胃肠道反应最早出现：食欲减退、恶心、呕吐；随后可有黄视、绿视。',
      '心律失常最严重，以室性期前收缩二联律最常见。一旦出现应立即停药，补钾并纠正心律失常。',
    ],
    quiz: ['食欲减退', '室性期前收缩', '黄视、绿视', '头痛、失眠'],
  },
  {
    title: '无菌包的有效期',
    asked: ['无菌技术', 22],
    text: [
      '未打开的无菌包在干燥条件下有效期为7日；一次性包装以标明的日期为准。',
      '打开后未用完、未污染时按原折痕包好，24小时内有效；铺好的无菌盘4小时内有效。',
    ],
  },
  {
    title: '格拉斯哥昏迷评分速记',
    asked: ['昏迷评分'],
    text: [
      '睁眼4分、语言5分、运动6分，满分15分，最低3分。8分以下为昏迷。',
      '记法：“眼四语五动六”。记录时写出各项得分，不能只写总分。',
    ],
  },
  {
    title: '甲亢与甲减的对照表',
    asked: ['甲状腺', 36],
    text: [
      '甲亢：怕热、多汗、多食而消瘦、心率快、大便次数多；甲减：怕冷、少汗、体重增加、心率慢、便秘。',
      '甲亢患者宜高热量、高蛋白、高维生素饮食，忌含碘食物；甲减患者宜低热量、低脂、高纤维饮食。',
    ],
  },
]

interface Offer {
  badge_type: number
  share_status: number
  /** The price for reading the article, in yuan. Missing if everybody can read it for free. */
  price?: number
  /** The lower price in yuan that holds until the discount ends. */
  reduced?: number
  /** How many minutes after the user's first look at the article the discount ends. Negative: it is already over. */
  minutes?: number
}

const offers: Offer[] = [
  { badge_type: 2, share_status: 0 },
  { badge_type: 1, share_status: 0, price: 9.9 },
  { badge_type: 0, share_status: 1, price: 6 },
  { badge_type: 0, share_status: 2, price: 6 },
  { badge_type: 2, share_status: 0 },
  { badge_type: 1, share_status: 0, price: 30, reduced: 19.9, minutes: 2 },
  { badge_type: 0, share_status: 1, price: 6 },
  { badge_type: 0, share_status: 0, price: 12, reduced: 8, minutes: -60 },
]

const labels = ['必背', '', '易混淆']

/**
 * Each subject has several articles, whose titles differ in these endings: a first article, one with exam questions,
 * and one for a last look before the exam.
 */
const rounds = ['', ' 真题精练', ' 考前速览']

/** Articles on what exams often ask: 25 in category 1, 10 in category 2. */
export const materials = Array.from({ length: 35 }, (_, i) => {
  const { title, ...subject } = subjects[i % subjects.length]!
  return {
    id: 801 + i,
    category: i < 25 ? 1 : 2,
    title: title + rounds[Math.floor(i / subjects.length)],
    ...subject,
    label: labels[i % labels.length]!,
    ...offers[i % offers.length]!,
    read_num: 12_860 - 317 * i,
  }
})

type Material = (typeof materials)[number]

export const materialOf = (id: unknown) => materials.find(material => material.id === Number(id))

export const nextMaterial = ({ id }: Material) => materialOf(id + 1)

/** Ids of the articles that a user has bought or opened by sharing, the latest first. */
export const ownMaterials = (user: User) =>
  remembered(user, 'materials', () =>
    regulars.includes(user) ? materials.slice(13, 25).map(({ id }) => id) : [],
  )

/** Gives an article to a user who has bought it or opened it by sharing. */
export function giveMaterial(user: User, { id }: Material) {
  if (!ownMaterials(user).includes(id)) ownMaterials(user).unshift(id)
}

/** Ids of the articles for which a user has got points for reading. */
export const readMaterials = (user: User) => remembered(user, 'read materials', () => new Set<number>())

/**
 * What a user pays to read an article, in yuan: `price` is the normal price, `real_price` the price now.
 * `discount_time` is when the discount ends, as a timestamp in seconds, or 0 if the article never had a discount.
 */
export function priceOf(user: User, { id, price = 0, reduced = price, minutes }: Material) {
  const discount_time =
    minutes === undefined
      ? 0
      : remembered(user, `discount ${id}`, () => Math.round(Date.now() / 1000) + 60 * minutes)
  return { price, real_price: 1000 * discount_time > Date.now() ? reduced : price, discount_time }
}

/** An article's text, with exam questions about it. The questions stand first if the title promises exam questions. */
export function textOf({ title, text, asked: [subject, ...bank] }: Material) {
  const parts = [
    ['<h2>先记住</h2>', ...text.map(paragraph => `<p>${paragraph}</p>`)],
    [
      '<h2>真题里怎么考</h2>',
      ...[...bankQuestions(...bank), ...questionsOn(subject)].map(({ name, option, answer, analyze }, i) => {
        const options = option.map(({ name, text }) => `${name}. ${text}`).join('<br>')
        return `<p><b>${i + 1}. ${name}</b><br>${options}</p><p>答案：${answer}。${analyze}</p>`
      }),
    ],
  ]
  return (title.endsWith(rounds[1]!) ? parts.reverse() : parts).flat().join('')
}
