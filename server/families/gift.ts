/*
 * Serves the invitation campaign and the gifts for newcomers. The handlers only read a user's
 * friends, reward tiers and gifts and cut the rows down to what each page shows. The one exception
 * is `gift/fresh_action`, which hands the claim to `claimNewcomerGift`.
 */
import { campaignShare } from '../data/campaignOffers'
import { countdown } from '../data/dates'
import { friendRows, invitedBy, inviteRules } from '../data/invitations'
import { tierRows } from '../data/inviteRewards'
import { claimNewcomerGift, isGiftless, newcomerGiftRows, newcomerTime } from '../data/newcomerGifts'
import { qrPicture } from '../pictures'
import { answer, success } from '../respond'

/**
 * Created once when the module loads, so this countdown is shared by all users. The newcomers'
 * time is asked for per user.
 */
const invitationEnds = countdown(75)

answer('gift/index', ({ user }) =>
  success({
    info: {
      millisecond: invitationEnds(),
      gift_status: isGiftless(user) ? 2 : 0,
      invite_num: invitedBy(user).length,
      mid: user.id,
      // Only the second sample user has to scan a teacher's QR code before claiming a gift. Other users get no code.
      er_code: user.token === 'second-user' ? qrPicture('https://example.com/teacher?claim=1') : '',
      invite_rule: inviteRules,
    },
    share: campaignShare(user, `${user.nickname}邀请你一起备考`),
  }),
)

answer('gift/gifts', ({ user }) =>
  success({
    info: { millisecond: newcomerTime(user), wx_code: qrPicture('https://example.com/newcomers') },
    lists: newcomerGiftRows(user)
      .slice(0, 3)
      .map(({ image, title, remark }) => ({ image, title, remark })),
  }),
)

// Tiers without items are left out, so the page has no empty rows.
answer('gift/invite', ({ user }) => success({ lists: tierRows(user).filter(({ items }) => items.length) }))

answer('gift/logs', ({ user }) =>
  success({ lists: friendRows(user).map(({ avatar, nickname }) => ({ avatar, nickname })) }),
)

answer('gift/fresh', ({ user }) => success({ lists: newcomerGiftRows(user) }))
answer('gift/fresh_action', ({ user, fields }) => claimNewcomerGift(user, fields))
