import type { Reviewed } from './data/backOffice'
import { picture } from './pictures'
import { atStart } from './respond'

/**
 * The data of a user. All parts of the server share this one object, so that all pages show the same. The field `due`
 * of `Reviewed` is the time at which the review of a new nickname or avatar ends.
 */
export interface User extends Reviewed {
  id: number
  token: string
  nickname: string
  avatar: string
  mobile: string
  /** membership level, 0 to 4 */
  level: number
  /** the chosen exam subject; 0: none yet */
  subject: number
  points: number
  /** the money in the user's account, in yuan; a checkout deducts only whole yuan from it */
  balance: number
  coins: number
}

const newcomer = { mobile: '', level: 0, subject: 0, points: 0, balance: 0, coins: 0 }

/** The signed-up sample user, whom `npm run shot` and the browser tests sign in. */
export const sampleUser: User = {
  id: 10001,
  token: 'sample-user',
  nickname: '小林同学',
  avatar: picture('avatar', '林'),
  mobile: '13800138000',
  level: 0,
  subject: 11,
  points: 860,
  balance: 120.5,
  coins: 300,
}

/** A user who has just signed in with WeChat, and has neither a phone number nor a subject yet. */
export const newUser: User = {
  ...newcomer,
  id: 10002,
  token: 'new-user',
  nickname: '新同学',
  avatar: picture('avatar', '新'),
}

export const guestUser: User = { ...newcomer, id: 0, token: '', nickname: '', avatar: '' }

/** One user for each membership level. */
const others: User[] = [
  { name: 'second', mobile: '13900139000', level: 2, nickname: '阿美', points: 1260, balance: 36, coins: 50 },
  { name: 'first', mobile: '13900139001', level: 1, nickname: '护士小周', points: 90, balance: 0, coins: 0 },
  {
    name: 'third',
    mobile: '13900139003',
    level: 3,
    nickname: '今年一定要考过护士资格证的大白同学',
    points: 128_600,
    balance: 102_400.5,
    coins: 100_000,
  },
  { name: 'trial', mobile: '13900139004', level: 4, nickname: 'Sunny', points: 10, balance: 0.5, coins: 0 },
].map(({ name, ...user }, i) => ({
  ...user,
  id: 10003 + i,
  token: `${name}-user`,
  avatar: picture('avatar', user.nickname[0]!),
  subject: 11,
}))

/** Sample users without membership or phone number. They appear as authors of notes and in lists like the ranking. */
const candidates: User[] = [
  '备考的晴天',
  '阿敏',
  '大白',
  '小雨点',
  '夜班也要学',
  '考过就去旅行',
  '糖糖',
  'Lucky',
  '急诊小张',
  '奋斗的小鹿',
].map((nickname, i) => ({
  ...newcomer,
  id: 10011 + i,
  token: `candidate${i + 1}-user`,
  nickname,
  avatar: picture('avatar', nickname[0]!),
  subject: 11,
  points: 60 * i,
}))

/** Users who have already studied when the server starts, so that their pages show answers, courses and the like. */
export const regulars = [sampleUser, ...others, ...candidates]

/** Sample users who are only there to make lists longer, like the ranking. */
export const companions: User[] = [
  ...['儿科阿宁', '拿下护师', '小许同学', '白大褂与猫', '今天刷题了吗', '南屏小赵', '手术室的灯', '一次过'],
  ...['Coco', '值班室小陈', '早起背书', '阿杰', '柠檬不酸', '每天五十题', '产科小叶', '木子李'],
  ...['临床路上', '考研的阿文', '小满', '云川小吴', '药剂科老方', '不熬夜', '中医世家', '晚晚'],
  ...['Doctor Wu', '康复科小丁', '蓝色口罩', '上岸选手', '小何医生', '北塘阿芳', '心电图', '再战一年'],
  ...['麻醉科小孟', '朵朵', '口腔科阿泽', '静脉穿刺王', '小杜', 'ICU小蒋', '护理部阿云', '大橘'],
].map((nickname, i) => ({
  ...newcomer,
  id: 10031 + i,
  token: `companion${i + 1}-user`,
  nickname,
  avatar: picture('avatar', nickname[0]!),
  subject: 11,
}))

export const users = [...regulars, ...companions, newUser]

const records = users.map(user => ({ user, record: { due: undefined, ...user } }))

// At each start of a server, all users get their first values back. Their objects stay the same, because other data
// refer to them.
atStart(() => {
  users.splice(0, users.length, ...records.map(({ user, record }) => Object.assign(user, record)))
})

/** The phone number with its middle hidden, like "138****8000". */
export const maskedMobile = ({ mobile }: User) => mobile.replace(/^(\d{3})\d{4}/, '$1****')

/** What the app stores of the signed-in user. */
export const userRecord = ({ token, id, nickname, avatar, mobile, level }: User) => ({
  token,
  id,
  nickname,
  avatar,
  mobile,
  level,
  /** the study group; always 0 here, as the app doesn't read it */
  xzid: 0,
})
