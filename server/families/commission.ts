import { answer, pageOf, refuse, success } from '../answers'
import { levelOf } from '../data/earned'
import { buyersOf, commissionRows, earners, earningsOf, withdraw, withdrawalMonths } from '../data/earnings'
import { countShare, promotedRows } from '../data/promoted'
import { welfareOf } from '../data/welfare'
import type { User } from '../users'

answer(
  'commission/index',
  ({ user }) =>
    success({
      info: { avatar: user.avatar, nickname: user.nickname, ...earningsOf(user) },
      welfare: welfareOf(user),
    }),
  'guest',
)

const friends = (user: User) =>
  buyersOf(user).map(({ buyer, create_time }) => ({
    avatar: buyer.avatar,
    nickname: buyer.nickname,
    create_time,
    ...levelOf(buyer),
  }))

const ranking = () =>
  earners()
    .slice(0, 10)
    .map(({ user, money }) => ({ avatar: user.avatar, nickname: user.nickname, money }))

const tabs = [promotedRows, commissionRows, friends, ranking] as const

/** The older centre counts its tabs from 0, the web centre from 1. */
const firstType = (request: Request) =>
  request.headers.get('referer')?.endsWith('/pages/share/share') ? 0 : 1

answer(
  'commission/listing',
  ({ user, fields, request }) => {
    const rows = tabs[Number(fields.type) - firstType(request)]
    if (!rows) return refuse('没有这个列表')
    const { lists, total_page } = pageOf<unknown>(rows(user), fields)
    if (Number(fields.page) !== 1) return success({ lists, total_page })
    const total_num = buyersOf(user).length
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
