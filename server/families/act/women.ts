import { answer, success } from '../../answers'
import { campaignShare } from '../../data/campaignOffers'
import { claimGift, courseGifts } from '../../data/giveaways'

answer('act/women/receive', ({ user }) =>
  success({
    lists: courseGifts(user, 3, 'spring'),
    share: campaignShare(user, '女神节，好课宠自己'),
  }),
)
answer('act/women/receive_action', ({ user, fields }) => claimGift(user, 3, fields.id))
