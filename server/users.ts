import { picture } from './pictures'

/** One record a user: every family reads and changes it, so that all pages tell the same story. */
export interface User {
  id: number
  token: string
  nickname: string
  avatar: string
  mobile: string
  /** membership level, 0 to 4 */
  level: number
  /** the chosen exam subject; 0: none yet */
  xzid: number
  points: number
  /** yuan, of which a checkout deducts whole ones */
  balance: number
  coins: number
}

const newcomer = { mobile: '', level: 0, xzid: 0, points: 0, balance: 0, coins: 0 }

/** The signed-up sample user, whom `npm run shot` and the browser tests sign in. */
export const sampleUser: User = {
  id: 10001,
  token: 'sample-user',
  nickname: '小林同学',
  avatar: picture('avatar', '林'),
  mobile: '13800138000',
  level: 0,
  xzid: 11,
  points: 860,
  balance: 120.5,
  coins: 300,
}

/** Signed in with WeChat a moment ago: neither phone number nor subject. */
export const newUser: User = {
  ...newcomer,
  id: 10002,
  token: 'new-user',
  nickname: '新同学',
  avatar: picture('avatar', '新'),
}

export const guestUser: User = { ...newcomer, id: 0, token: '', nickname: '', avatar: '' }

export const users = [sampleUser, newUser]

/** What the app keeps of its user. */
export const userRecord = ({ token, id, nickname, avatar, mobile, level, xzid }: User) => ({
  token,
  id,
  nickname,
  avatar,
  mobile,
  level,
  xzid,
})
