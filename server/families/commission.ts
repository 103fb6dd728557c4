import { levelOf } from '../data/earned'
import { buyersOf, commissionRows, earners, earningsOf, withdraw, withdrawalMonths } from '../data/earnings'
import { invitedBy } from '../data/invitations'
import { countShare, promotedRows } from '../data/promoted'
import { welfareOf } from '../data/welfare'
import { answer, type Call, pageOf, refuse, remembered, success } from '../respond'
import type { User } from '../users'

/**
 * Remembers which promoter centre is open: the older one or the web centre. Both send the number of a tab as `type`,
 * but the older one counts from 0, the web centre from 1. Each centre loads the user's earnings and then its first tab:
 * the number of that tab tells which centre it is. A user can have one centre open in the app and another one in the
 * browser.
 */
const centreOf = ({ user, request }: Call) => {
  const edition = request.headers.get('referer')?.includes('/app/') ? 'app' : 'web'
  return remembered(user, `centre ${edition}`, () => ({ firstType: 0, opened: false, products: 0 }))
}

answer(
  'commission/index',
  call => {
    const { user } = call
    const centre = centreOf(call)
    // `opened`: whether the request for the promoter centre's first tab is still to come. The older of the two centres
    // sends that request, for the products, at the same time as this one for the earnings, so either can arrive first.
    // If the products were requested less than 300 ms ago, theirs was first, and `opened` is false.
    centre.opened = Date.now() - centre.products > 300
    return success({
      info: { avatar: user.avatar, nickname: user.nickname, ...earningsOf(user) },
      welfare: welfareOf(user),
    })
  },
  'guest',
)

function tabOf(call: Call) {
  const centre = centreOf(call)
  const type = Number(call.fields.type)
  if (type === 0) Object.assign(centre, { firstType: 0, products: Date.now() })
  else if (type === 4 || (type === 1 && centre.opened)) centre.firstType = 1
  centre.opened = false
  return type - centre.firstType
}

/** Friends who bought something or signed up through the user's links, the newest first. */
function friends(user: User) {
  const since = new Map(buyersOf(user).map(({ buyer, create_time }) => [buyer, create_time]))
  for (const { friend, create_time } of invitedBy(user)) since.set(friend, create_time)
  return [...since]
    .sort(([, one], [, other]) => other.localeCompare(one))
    .map(([friend, create_time]) => ({
      avatar: friend.avatar,
      nickname: friend.nickname,
      create_time,
      ...levelOf(friend),
    }))
}

const ranking = () =>
  earners()
    .slice(0, 10)
    .map(({ user, money }) => ({ avatar: user.avatar, nickname: user.nickname, money }))

const tabs = [promotedRows, commissionRows, friends, ranking] as const

answer(
  'commission/listing',
  call => {
    const { user, fields } = call
    const rows = tabs[tabOf(call)]
    if (!rows) return refuse('没有这个列表')
    const { lists, total_page } = pageOf<unknown>(rows(user), fields)
    if (Number(fields.page) !== 1) return success({ lists, total_page })
    const total_num = friends(user).length
    const place = earners().findIndex(earner => earner.user === user)
    const num = place < 0 ? '' : place + 1
    return success({
      ...{ lists, total_page, total_num, num },
      money: earningsOf(user).total_amount,
      other: { person_num: total_num, num },
    })
  },
  'guest',
)

answer(
  'commission/share_action',
  ({ fields }) => (countShare(fields.id) ? success() : refuse('推广商品不存在')),
  'guest',
)

answer('commission/cash', ({ user, fields }) => success(pageOf(withdrawalMonths(user), fields)), 'user')
answer('commission/cash_action', ({ user, fields }) => withdraw(user, fields), 'user')
