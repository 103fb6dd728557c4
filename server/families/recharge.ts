/*
 * Lists the coin packs with the user's balance, credits purchases by their receipts and shows past
 * top-ups. Both crediting paths leave the check of the receipt to `creditCoins` and share one
 * refusal.
 */
import { coinPacks, creditCoins, topUpsOf } from '../data/topUps'
import { answer, morePages, refuse, success } from '../respond'

answer('recharge/index', ({ user }) => success({ lists: coinPacks, balance: user.coins.toFixed(2) }), 'guest')

const invalid = refuse('充值凭证无效，请联系客服')

// The state is tested first, so unless it is 1, `creditCoins` isn't called.
answer(
  'recharge/pay_action',
  ({ user, fields }) =>
    Number(fields.transactionState) === 1 && creditCoins(user, fields.transactionReceipt)
      ? success()
      : invalid,
  'user',
)

answer(
  'recharge/recovery_action',
  ({ user, fields }) => (creditCoins(user, fields.trans_data?.[0]?.transactionReceipt) ? success() : invalid),
  'user',
)

answer(
  'recharge/logs',
  ({ user, fields }) => {
    const { lists, more } = morePages(topUpsOf(user), fields)
    return success({ list: lists, more })
  },
  'user',
)
