/*
 * Serves a campaign in which users publish exam scores, like each other's scores and earn money
 * when others buy a month card through their link. Published scores live in `wall`, and the
 * handlers read it through `ranked` and `rowFor`, so places, totals and likes are worked out anew
 * for each request. The money side is separate from the scores: a purchase with a sharer's `sid`
 * raises that sharer's balance in `earnedBy`, and a withdrawal moves the whole balance into
 * `cashOuts`.
 */
import { pastTime, timeText } from '../../data/dates'
import { extendMembership } from '../../data/memberships'
import { inYuan } from '../../data/money'
import { plainBasket, sell } from '../../data/orders'
import { drawPicture } from '../../pictures'
import { answer, atStart, morePages, refuse, remembered, success } from '../../respond'
import { companions, sampleUser, type User, users } from '../../users'

/**
 * `scores` names the parts of the exam, in order. `publish` takes exactly as many numbers as there
 * are names here, so type 11 needs two and type 13 needs four.
 */
const titles = [
  { type: 11, title: '护士资格', scores: ['专业实务', '实践能力'] },
  { type: 12, title: '康复治疗师', scores: ['基础知识', '专业知识', '实践能力'] },
  { type: 13, title: '初级护师', scores: ['基础知识', '相关专业知识', '专业知识', '专业实践能力'] },
]

interface Entry {
  id: number
  user: User
  title: (typeof titles)[number]
  /**
   * The points for each part, in the order of the names in `title.scores`.
   */
  scores: number[]
  /** How many users had liked these scores when the server started. `likedBy` holds those who liked them later. */
  likes: number
  /**
   * A set, so a user counts at most once. Publishing again makes a new entry with an empty set,
   * and the earlier likes are gone.
   */
  likedBy: Set<User>
}

let wall: Entry[] = []
let lastId = 0

/** Adds a user's exam scores to the `wall`, a list that all users see. They replace the user's earlier scores. */
function put(user: User, title: Entry['title'], scores: number[], likes = 0) {
  // Dropping the old entry first keeps at most one per user, which `placedRow` relies on when it
  // takes the first match. The new entry has a new id, so a like sent with the old id is refused.
  wall = wall.filter(entry => entry.user !== user)
  wall.push({ id: ++lastId, user, title, scores, likes, likedBy: new Set() })
}

// Fills the list with sample scores from 61 to 98, under ids from 7001 on. For i = 2 the second
// part gets 61 + (14 + 13) % 38 = 88, and the entry starts with 74 likes.
atStart(() => {
  wall = []
  lastId = 7000
  companions.slice(0, 25).forEach((user, i) => {
    const title = titles[i % 3]!
    put(
      user,
      title,
      title.scores.map((_, part) => 61 + ((7 * i + 13 * part) % 38)),
      (37 * i) % 211,
    )
  })
})

const likesOf = ({ likes, likedBy }: Entry) => likes + likedBy.size
const totalOf = ({ scores }: Entry) => scores.reduce((sum, score) => sum + score, 0)

/**
 * The public list of users' scores in the exam `type`, the highest first. With 0: the scores of all exams, the most
 * liked first.
 */
const ranked = (type: number) =>
  type
    ? wall.filter(({ title }) => title.type === type).sort((a, b) => totalOf(b) - totalOf(a))
    : [...wall].sort((a, b) => likesOf(b) - likesOf(a))

/**
 * `viewer` only decides `like_status`. The other values are the same for everybody who looks at
 * the entry.
 */
const rowFor = (viewer: User, entry: Entry) => ({
  id: entry.id,
  nickname: entry.user.nickname,
  basic_name: entry.title.title,
  score_json: entry.scores.map(score => ({ score })),
  like_num: likesOf(entry),
  like_status: entry.likedBy.has(viewer) ? 1 : 0,
  total_score: totalOf(entry),
})

/**
 * The owner's place, counted from 1, in the list of all exams by likes. If there is no owner or no
 * entry, `findIndex` gives -1 and the result is undefined. The index request then shows zeros for
 * the user's own row and leaves `pop` undefined.
 */
function placedRow(viewer: User, owner: User | undefined) {
  const place = ranked(0).findIndex(({ user }) => user === owner)
  return place < 0 ? undefined : { ...rowFor(viewer, ranked(0)[place]!), rank_num: place + 1 }
}

const share = (user: User, title: string) => ({
  title,
  subtitle: '晒成绩赢现金，快来为我点赞',
  share_img: '/static/main/mryl2.jpg',
  sid: user.id,
})

answer('act/achievement/index', ({ user, fields }) => {
  // `sid` is the user id that `share` puts into its data. Users who come through their own link
  // have no sharer, so their own row doesn't appear as `pop`.
  const sharer = users.find(({ id }) => id === Number(fields.sid) && id !== user.id)
  return success({
    types: [{ title: '点赞榜', type: 0 }, ...titles.map(({ title, type }) => ({ title, type }))],
    info: placedRow(user, user) ?? { nickname: user.nickname, like_num: 0, rank_num: 0 },
    pop: placedRow(user, sharer),
    share: share(user, '我的成绩出来啦'),
  })
})

answer('act/achievement/rank', ({ user, fields }) => {
  // A missing `type` becomes NaN, which `ranked` treats like 0: all exams, sorted by likes.
  const rows = ranked(Number(fields.type)).map(entry => rowFor(user, entry))
  return success(morePages(rows, fields))
})

answer('act/achievement/like_action', ({ user, fields }) => {
  const entry = wall.find(({ id }) => id === Number(fields.id))
  if (!entry) return refuse('成绩不存在')
  if (entry.likedBy.has(user)) return refuse('您已点过赞了')
  entry.likedBy.add(user)
  return success(null, '点赞成功')
})

answer('act/achievement/publish', () =>
  success({
    lists: titles.map(title => ({ ...title, scores: title.scores.map(name => ({ name, score: 0 })) })),
  }),
)

function publish(user: User | undefined, { type, scores, image }: Record<string, any>) {
  const title = titles.find(title => title.type === Number(type))
  if (!user) return refuse('该手机号还没有注册')
  if (!title || !image || !Array.isArray(scores)) return refuse('请填写完整')
  const values = scores.map(({ score }) => Number(score))
  // Written as a negation so that NaN, which comes from text that isn't a number, is refused too.
  // Comparisons with NaN are false, so `score < 0 || score > 100` would let it through.
  if (values.length !== title.scores.length || values.some(score => !(score >= 0 && score <= 100)))
    return refuse('分数应在0到100之间')
  put(user, title, values)
  return success(null, '上传成功')
}

answer('act/achievement/publish_action', ({ user, fields }) => publish(user, fields))
// Publishes for the user who has this mobile number. Checking `mobile` first keeps a request
// without a number from matching a user who has none.
answer('act/achievement/publish_mobile', ({ fields }) =>
  publish(
    users.find(({ mobile }) => mobile && mobile === fields.mobile),
    fields,
  ),
)

interface CashOut {
  create_time: string
  cents: number
  isPaid: boolean
}

/** What a user earns, in cents, each time a friend buys a membership for a month through the user's link. */
const reward = 600

/**
 * What a user has earned because friends bought month cards (memberships for a month), and the withdrawals of this
 * money, the newest first.
 */
const earnedBy = (user: User) =>
  remembered(user, 'month cards', () => ({
    isMember: false,
    people: user === sampleUser ? 86 : 0,
    cents: user === sampleUser ? 8 * reward : 0,
    cashOuts: (user === sampleUser ? Array.from({ length: 12 }, (_, i) => i) : []).map(
      (i): CashOut => ({
        create_time: pastTime(3 + 4 * i),
        cents: reward * (1 + ((5 * i) % 12)),
        isPaid: i > 1,
      }),
    ),
  }))

answer('act/achievement/recruit', ({ user }) => {
  const { cents, people } = earnedBy(user)
  return success({
    info: { can_amount: inYuan(cents), people_num: people },
    share: share(user, '会员月卡只要9.9元'),
  })
})

answer('act/achievement/cash_action', ({ user, fields }) => {
  const earned = earnedBy(user)
  if (!earned.cents) return refuse('暂无可提现金额')
  // The page has to send back the same text that the recruit request showed. If a friend buys a
  // card in between, the balance grows, for example from 4800 to 5400 cents, and the user must
  // reload before withdrawing.
  if (fields.can_amount !== inYuan(earned.cents)) return refuse('可提现金额有变化，请刷新后重试')
  // This must come before the balance is cleared, because the new entry takes its amount from
  // there.
  earned.cashOuts.unshift({ create_time: timeText(), cents: earned.cents, isPaid: false })
  earned.cents = 0
  return success(null, '提现申请已提交')
})

answer('act/achievement/cash_log', ({ user, fields }) => {
  const rows = earnedBy(user).cashOuts.map(({ create_time, cents, isPaid }) => ({
    create_time,
    total_amount: inYuan(cents),
    status: isPaid ? 2 : 1,
  }))
  return success(morePages(rows, fields))
})

// The path ends in .png but the picture is SVG, so the header has to name the real type.
answer(
  'files/static/act/achievement/back2.png',
  () =>
    new Response(drawPicture('stage', '会员月卡\n和同事一起备考\n原价58元 现在9.9元'), {
      headers: { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=3600' },
    }),
  'guest',
)

answer('act/achievement/buy_status ', ({ user }) => success({ status: earnedBy(user).isMember ? 1 : 0 }))

answer('act/achievement/buy_action', ({ user, fields }) => {
  if (earnedBy(user).isMember) return refuse('您已购买过了')
  const sharer = users.find(({ id }) => id === Number(fields.sid) && id !== user.id)
  // The callback holds what the purchase brings: 30 days at the buyer's present level, or at level
  // 1 without one, and then one more person and 600 cents for the sharer. Without a sharer it ends
  // after the buyer's part.
  const basket = plainBasket(990, () => {
    earnedBy(user).isMember = true
    extendMembership(user, user.level || 1, 30)
    if (!sharer) return
    earnedBy(sharer).people++
    earnedBy(sharer).cents += reward
  })
  return sell(user, basket)
})
