import { picture } from '../pictures'
import { remembered } from '../respond'
import { sampleUser, type User } from '../users'

/** The one gift that a newcomer has chosen. */
interface Welfare {
  title: string
  image: string
  /** The kind of gift, like 4 for a membership. It decides which page the app opens to show the activated gift. */
  receive_type: number
  /** When the teacher of the newcomers' chat group activates the gift, in milliseconds since 1970. */
  active: number
}

const minute = 60_000

const kept = (user: User) =>
  remembered(user, 'welfare', (): { gift?: Welfare } => {
    if (user === sampleUser)
      return {
        gift: {
          title: '2027新考生备考礼包',
          image: picture('goods', '新手\n礼包'),
          receive_type: 1,
          active: Infinity,
        },
      }
    if (user.token !== 'third-user') return {}
    return {
      gift: { title: '体验会员7天', image: picture('goods', '体验会员'), receive_type: 4, active: 0 },
    }
  })

export const chosenWelfare = (user: User) => kept(user).gift

export const isActive = ({ active }: Welfare) => active <= Date.now()

export function chooseWelfare(user: User, gift: Omit<Welfare, 'active'>) {
  kept(user).gift = { ...gift, active: Date.now() + minute }
}

/** The newcomer's gift that a user has claimed and not activated yet. */
export function welfareOf(user: User) {
  const gift = chosenWelfare(user)
  return gift && !isActive(gift) ? { title: gift.title, image: gift.image } : null
}
