import { picture } from './pictures'

export interface User {
  id: number
  token: string
  nickname: string
  avatar: string
  mobile: string
  level: number
  /** the chosen exam subject; 0: none yet */
  xzid: number
}

/** The signed-up sample user, whom `npm run shot` and the browser tests sign in. */
export const sampleUser: User = {
  id: 10001,
  token: 'sample-user',
  nickname: '小林同学',
  avatar: picture('avatar', '林'),
  mobile: '13800138000',
  level: 3,
  xzid: 11,
}

/** Signed in with WeChat a moment ago: neither phone number nor subject. */
export const newUser: User = {
  id: 10002,
  token: 'new-user',
  nickname: '新同学',
  avatar: picture('avatar', '新'),
  mobile: '',
  level: 0,
  xzid: 0,
}

export const users = [sampleUser, newUser]

export const guestUser: User = { id: 0, token: '', nickname: '', avatar: '', mobile: '', level: 0, xzid: 0 }
