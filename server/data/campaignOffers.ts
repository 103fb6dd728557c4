import { picture, qrPicture } from '../pictures'
import { atStart, type Call, refuse, remembered, success } from '../respond'
import { regulars, sampleUser, type User } from '../users'
import { giveCourse } from './courses'
import { examOf, isExam } from './giveaways'
import { extendMembership } from './memberships'
import { inCents } from './money'
import { plainBasket, sell } from './orders'

/**
 * How users get an offer. 1: they form a group of two, 2: they share the offer and get a code, 3: they share the offer,
 * but only a limited number of users can get it, 4: they buy it in a seckill (a flash sale)
 */
type Mechanic = 1 | 2 | 3 | 4

interface Offer {
  id: number
  type: Mechanic
  name: string
  subtitle: string
  icon: string
  price: string
  money: string
  view_num: number
  /** What users get: a course or some days of membership. */
  course?: number
  days?: number
  /** In a flash sale, the courses from which the buyer chooses one. If this is missing, the buyer gets `course`. */
  choices?: { id: number; title: string }[]
}

const offer = (
  id: number,
  type: Mechanic,
  [name, subtitle]: [string, string],
  [price, money]: [string, string],
  view_num: number,
  more: Partial<Offer> = {},
): Offer => ({
  id,
  type,
  name,
  subtitle,
  icon: picture('goods', name),
  price,
  money,
  view_num,
  ...more,
})

const offersFrom = (first: number) => [
  offer(first + 1, 1, ['体验会员 7天', '两人成团，一起免费学'], ['0.00', '28.00'], 3120, { days: 7 }),
  offer(first + 2, 1, ['会员 月卡', '和同事一起备考'], ['0.00', '58.00'], 12_845, { days: 30 }),
  offer(first + 3, 2, ['考点掌中宝 电子版', '分享一次，领取码马上到手'], ['0.00', '19.90'], 806),
  offer(first + 4, 2, ['护理操作口诀', '五十项操作，一页一个'], ['0.00', '9.90'], 2314),
  offer(first + 5, 3, ['基础护理学 精讲课', '名额有限，先到先得'], ['0.00', '139.00'], 99, { course: 211 }),
  offer(first + 6, 3, ['循环系统 精讲课', '心内科老师带你过重点'], ['0.00', '139.00'], 540, { course: 212 }),
  offer(first + 7, 4, ['系统精讲 二选一', '两门精讲课，选一门带走'], ['9.90', '139.00'], 431, {
    choices: [
      { id: 213, title: '呼吸系统疾病护理 精讲课' },
      { id: 214, title: '消化系统疾病护理 精讲课' },
    ],
  }),
  offer(first + 8, 4, ['泌尿系统 精讲课', '一杯奶茶的价钱'], ['9.90', '139.00'], 27, { course: 215 }),
  offer(first + 9, 4, ['血液系统 精讲课', '一杯奶茶的价钱'], ['9.90', '139.00'], 1302, { course: 216 }),
]

/** Both campaigns have the same offers, with different ids. */
const campaigns = { summer: offersFrom(9510), moon: offersFrom(9610) }
type CampaignName = keyof typeof campaigns

/** The colour of the pictures on each campaign's pages. */
const tints = { summer: 'red', moon: 'rust' } as const

/** How many more users can claim an offer, by the id of the offer. Offers without a number here have no limit. */
const places = new Map<number, number>()

interface Group {
  offer: number
  leader: User
  member?: User
  /** Until when a friend can join the group that `leader` has started, in Unix seconds. */
  finish: number
}
const groups: Group[] = []
const inTwelveHours = () => Math.floor(Date.now() / 1000) + 12 * 3600

/** When the seckills (flash sales) end, in Unix seconds. Set when the server starts. */
let seckillEnd = 0

atStart(() => {
  seckillEnd = Math.floor(Date.now() / 1000) + 30 * 3600
  const [reader] = regulars.filter(user => user !== sampleUser)
  groups.length = 0
  for (const offers of Object.values(campaigns)) {
    // The sample user has already got the first offer, seven days of membership, as their group is complete. These days
    // are over, so the user isn't a member now.
    groups.push({ offer: offers[0]!.id, leader: sampleUser, member: reader, finish: inTwelveHours() })
    places.set(offers[4]!.id, 1)
    places.set(offers[5]!.id, 200)
  }
})

/** The exam that a user has chosen in a campaign. 0: none yet. */
export const examType = (user: User, campaign: string) =>
  remembered(user, `${campaign} exam`, () => ({ type: user === sampleUser ? 0 : examOf(user) }))

/** The offers that a user has claimed or bought. */
const hadBy = (user: User) =>
  remembered(
    user,
    'campaign offers',
    () => new Set(user === sampleUser ? [9514, 9516, 9519, 9614, 9616, 9619] : []),
  )

/**
 * The offer whose page a user has opened last. The server has to remember it: when the user starts a group to get an
 * offer, the app doesn't say which offer it is.
 */
const lastSeen = (user: User) => remembered(user, 'campaign offer', () => ({ id: 0 }))

const find = (campaign: CampaignName, id: unknown) => campaigns[campaign].find(one => one.id === Number(id))

/** The group that the user has opened or joined to get an offer. If nobody joined it in time, it doesn't count. */
const groupOf = (user: User, { id }: Offer) =>
  groups.find(
    ({ offer, leader, member, finish }) =>
      offer === id && (member === user || (leader === user && (member || finish > Date.now() / 1000))),
  )

function hand(user: User, { id, course, days }: Offer) {
  hadBy(user).add(id)
  if (course) giveCourse(user, course)
  if (days) extendMembership(user, user.level || 1, days)
}

/**
 * Adds a user to the group of the friend whose link the user has followed, unless that group is full or closed, or the
 * user already has a group for this offer.
 */
function join(user: User, offer: Offer, sid: unknown) {
  const group = groups.find(
    ({ offer: id, leader, member, finish }) =>
      id === offer.id && leader.id === Number(sid) && !member && finish > Date.now() / 1000,
  )
  if (!group || group.leader === user || groupOf(user, offer)) return
  group.member = user
  for (const one of [group.leader, user]) hand(one, offer)
}

export const campaignShare = (user: User, title: string) => ({
  title,
  subtitle: '同事都在领，名额有限',
  share_img: '/static/main/mryl2.jpg',
  mid: user.id,
})

const newestClaims = ['李** 刚刚领取了体验会员', '王** 领取了考点掌中宝', 'Nurse_陈 拼团成功']

/** The offers as the campaign's lists show them. */
export const offerRows = (campaign: CampaignName, ...types: Mechanic[]) =>
  campaigns[campaign]
    .filter(({ type }) => types.includes(type))
    .map(({ id, type, icon, name, price, money, view_num }) => ({
      id,
      type,
      icon,
      name,
      price,
      money,
      view_num,
    }))

/**
 * The data for the page of an offer that users get from a teacher in WeChat. The page shows a QR code that leads to the
 * teacher.
 */
export function scanPage(user: User, campaign: CampaignName, id: unknown) {
  const offer = find(campaign, id)
  if (!offer) return refuse('活动商品不存在')
  return success({
    info: {
      er_code: qrPicture(`https://example.com/teacher?offer=${offer.id}`),
      content: picture('banner', `${offer.name}\n${offer.subtitle}`, tints[campaign]),
      mid: user.id,
    },
    frees: newestClaims,
    share: campaignShare(user, `【${offer.name}】扫码领取`),
  })
}

export function offerPage({ user, fields: { id, type, sid }, request }: Call, campaign: CampaignName) {
  const offer = find(campaign, id)
  if (!offer || Number(type) !== offer.type) return refuse('活动商品不存在')
  lastSeen(user).id = offer.id
  if (offer.type === 1) join(user, offer, sid)
  const group = offer.type === 1 ? groupOf(user, offer) : undefined
  const isMoon = campaign === 'moon'
  return success({
    product: {
      id: offer.id,
      color: isMoon ? '#c2410c' : '#E5232B',
      title: picture('banner', isMoon ? '双节同庆\n好课免费领' : '夏日福利\n和同事一起领', tints[campaign]),
      name: offer.name,
      subtitle: offer.subtitle,
      icon: offer.icon,
      price: offer.price,
      money: offer.money,
      buy_status: hadBy(user).has(offer.id) || group?.member ? 1 : 0,
      password: hadBy(user).has(offer.id) && offer.type === 2 ? `0${offer.id}8` : '',
      url: new URL('/act/summer/redeem', request.url).href,
      content: picture('banner', `${offer.name}\n${offer.subtitle}`, tints[campaign]),
    },
    info: {
      type: examType(user, campaign).type,
      ms_time: offer.type === 4 ? seckillEnd : 0,
      view_num: offer.view_num,
      me_num: places.get(offer.id) ?? 0,
    },
    dough: group
      ? {
          finish_time: group.finish,
          nickname: group.leader.nickname,
          avatar: group.leader.avatar,
          dough_nickname: group.member?.nickname ?? '',
          dough_avatar: group.member?.avatar ?? '',
        }
      : {},
    frees: newestClaims,
    ms: offer.choices ?? [],
    share: campaignShare(user, `【${offer.name}】免费领`),
  })
}

export function chooseExamType(user: User, campaign: string, type: unknown) {
  if (!isExam(type)) return refuse('请选择考试类型')
  examType(user, campaign).type = Number(type)
  return success(null, '设置成功')
}

export function claimOffer(user: User, campaign: CampaignName, id: unknown) {
  const offer = find(campaign, id)
  if (!offer || (offer.type !== 2 && offer.type !== 3)) return refuse('活动商品不存在')
  if (hadBy(user).has(offer.id)) return refuse('您已领取过了')
  const left = places.get(offer.id)
  if (left === 0) return refuse('名额已领完')
  if (left) places.set(offer.id, left - 1)
  hand(user, offer)
  return success(null, '领取成功')
}

export function openGroup(user: User) {
  const offer = Object.values(campaigns)
    .flat()
    .find(({ id }) => id === lastSeen(user).id)
  if (offer?.type !== 1) return refuse('活动商品不存在')
  if (groupOf(user, offer)) return refuse('您已开团')
  groups.push({ offer: offer.id, leader: user, finish: inTwelveHours() })
  return success(null, '开团成功')
}

export function orderSeckill(user: User, { id, ms_id }: Record<string, unknown>) {
  const offer = Object.values(campaigns)
    .flat()
    .find(one => one.id === Number(id))
  const course = offer?.choices ? offer.choices.find(one => one.id === Number(ms_id))?.id : offer?.course
  if (offer?.type !== 4 || !course) return refuse('活动商品不存在')
  if (hadBy(user).has(offer.id)) return refuse('您已购买过了')
  if (seckillEnd < Date.now() / 1000) return refuse('秒杀已结束')
  return sell(
    user,
    plainBasket(inCents(offer.price), () => hand(user, { ...offer, course })),
  )
}
