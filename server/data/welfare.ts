import { picture } from '../pictures'
import { sampleUser, type User } from '../users'

/** The newcomer's gift that a user has claimed and not activated yet. */
export const welfareOf = (user: User) =>
  user === sampleUser ? { title: '2027新考生备考礼包', image: picture('goods', '新手\n礼包') } : null
