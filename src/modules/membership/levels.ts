import { apis } from '@/request/api'

export interface LevelTheme {
  name: string
  /**
   * The colour behind the page's head. On levels 0 and 2, the texts have this same colour (see `text`), so they have to
   * stand on a dark card to be readable.
   */
  ground: string
  /** The colour of the circle behind each icon in `MemberEntries`. */
  circle: string
  text: string
  icon: string
  badge: string
}

type Look = Pick<LevelTheme, 'name' | 'ground' | 'circle' | 'text'>

const bronze = { ground: '#CF9967', circle: '#CF9967', text: '#D6AC86' }

/** The look of each `vip_level`. 0: no membership, 1 to 3: the grades of the paid membership, 4: the free trial. */
const looks: Look[] = [
  { name: '普通用户', ground: '#BDBDBD', circle: '#FFC683', text: '#BDBDBD' },
  { name: '臻享会员', ...bronze },
  { name: '臻享会员', ground: '#76ADFF', circle: '#76ADFF', text: '#76ADFF' },
  { name: '臻享会员', ground: '#FFC683', circle: '#FFC683', text: '#FFEDB8' },
  { name: '体验会员', ...bronze },
]

const picture = (name: string) => `${apis.imgBase0}/member/${name}.png`

/** The `vip_level`s that cost nothing: no membership, and the free trial. */
export const unpaidLevels = [0, 4]

/** The look of a `vip_level`. `undefined` without a level, or for a level that this version of the app doesn't know. */
export function levelTheme(level: number | string | null | undefined): LevelTheme | undefined {
  const look = looks[level as number]
  return look && { ...look, icon: picture(`member-icon-${level}`), badge: picture(`member-badge-${level}`) }
}

/** The look of a membership plan on sale, by its position in the list. The first plan looks like the highest grade. */
export function planTheme(position: number): LevelTheme | undefined {
  const theme = position < 3 ? levelTheme(3 - position) : undefined
  return theme && { ...theme, badge: picture(`badge-${position + 1}`) }
}

/** A service that members reach by a QR code. */
export interface MemberRight {
  title: string
  subtitle: string
  /** The address of a picture with a QR code. Members scan it to reach the service, like a group chat for questions. */
  wx_path: string
}
