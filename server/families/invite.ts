/*
 * Answers the requests of the invitation pages: the summary with the user's gift and achievement,
 * the lists behind it, and the steps in which a gift is looked up and then claimed. The handlers
 * keep no state of their own but shape what the data modules return. Claims pass straight through
 * to `claimInviteReward` and `chooseNewcomerGift`, whose answers go out unchanged, so the rules
 * for claiming belong there.
 */
import { campaignShare } from '../data/campaignOffers'
import { giftSheet } from '../data/gifts'
import { achievementOf, friendRows, invitedBy, inviteRules, inviters } from '../data/invitations'
import {
  claimInviteReward,
  olderRewardChoices,
  olderRewardRows,
  specsOfReward,
  tierGift,
  tierRows,
} from '../data/inviteRewards'
import { chooseNewcomerGift, newcomerGiftOf, openNewcomerGifts } from '../data/newcomerGifts'
import { chosenWelfare, isActive } from '../data/welfare'
import { picture, qrPicture } from '../pictures'
import { answer, pageOf, refuse, success } from '../respond'
import { maskedMobile, type User } from '../users'

/**
 * The state of a newcomer's free gift. 0: there is none, 1: the user can choose one, 2: chosen, but not activated yet,
 * 3: activated
 */
function newcomerStatus(user: User) {
  // The chosen gift is checked first, so a user who has one gets 2 or 3 even if
  // `openNewcomerGifts` still lists others.
  const gift = chosenWelfare(user)
  if (gift) return isActive(gift) ? 3 : 2
  return openNewcomerGifts(user).length ? 1 : 0
}

answer('invite/index', ({ user }) => {
  const { reached, next } = achievementOf(user)
  const gift = chosenWelfare(user)
  return success({
    banner: ['邀请好友\n一起备考', '邀请越多\n好礼越多'].map(text => ({ image: picture('stage', text) })),
    info: {
      gift_status: newcomerStatus(user),
      qrcode: qrPicture('新手福利激活群'),
      mid: user.id,
      invite_num: invitedBy(user).length,
      invite_rule: inviteRules,
      avatar: user.avatar,
      nickname: user.nickname,
      mobile: maskedMobile(user),
      poster: picture('upright', '一起备考\n一次通过'),
      achieve_name: reached?.name ?? '',
      achieve_color: reached?.color ?? '',
      achieve_poster: reached ? picture('upright', `${reached.name}\n感谢一路同行`) : '',
      next_num: next?.missing ?? 0,
      next_name: next?.name ?? '',
    },
    invite: gift && { image: gift.image, title: gift.title, receive_type: gift.receive_type },
    share: campaignShare(user, `${user.nickname}送你一份备考好礼`),
  })
})

/**
 * Indexed by the request's `type`, so the order matters: 0 gives friends, 1 inviters and 2 tiers.
 */
const lists = [friendRows, inviters, tierRows] as const

// A missing or unknown `type`, such as 7, finds no entry and falls back to `friendRows`. Of the
// page, only the rows are sent.
answer('invite/invite', ({ user, fields }) =>
  success({ lists: pageOf<unknown>((lists[Number(fields.type)] ?? friendRows)(user), fields).lists }),
)

answer('invite/receive_product', ({ user, fields }) => {
  const gift = tierGift(fields)
  return gift ? success(giftSheet(user, gift)) : refuse('奖励不存在')
})
answer('invite/receive_action', ({ user, fields }) => claimInviteReward(user, fields))

answer('invite/gift_receive', ({ user }) => success({ lists: openNewcomerGifts(user) }))
answer('invite/gift_spec', ({ user, fields }) => {
  const gift = newcomerGiftOf(fields.id)
  return gift ? success(giftSheet(user, gift)) : refuse('礼品不存在')
})
answer('invite/gift_action', ({ user, fields }) => chooseNewcomerGift(user, fields))

answer('invite/gift', ({ user, fields }) => success(pageOf(olderRewardRows(user), fields)))
// An id without choices gets an empty list, not a refusal.
answer('invite/product', ({ fields }) => success({ lists: olderRewardChoices(fields.id) ?? [] }))
answer('invite/spec', ({ fields }) => success({ lists: specsOfReward(fields) }))
