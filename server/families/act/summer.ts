/*
 * Connects the addresses of the summer campaign to shared code. The offers, group purchases and
 * flash sale come from the campaign offers, and the lottery from the wheel. The name 'summer'
 * selects this campaign's offers and the user's choice of exam, so it must be the same in all of
 * these calls.
 */
import {
  campaignShare,
  chooseExamType,
  claimOffer,
  offerPage,
  offerRows,
  openGroup,
  orderSeckill,
  scanPage,
} from '../../data/campaignOffers'
import { drawOnWheel, receivePrize, shareWheel, wheelLog, wheelPage } from '../../data/wheel'
import { answer, success, textPage } from '../../respond'

// Splits the offers in two: kinds 2 and 3 go to `lists`, 1 and 4 to `ms`. The page below gets all
// four kinds in a single list.
answer('act/summer/index', ({ user }) =>
  success({
    lists: offerRows('summer', 2, 3),
    ms: offerRows('summer', 1, 4),
    share: campaignShare(user, '夏日福利，和同事一起领'),
  }),
)

answer('act/summer/dough', ({ user }) =>
  success({
    lists: offerRows('summer', 1, 2, 3, 4),
    share: campaignShare(user, '夏日福利，和同事一起领'),
  }),
)

answer('act/summer/scan', ({ user, fields }) => scanPage(user, 'summer', fields.id))
// `offerPage` takes the whole call instead of single fields, unlike its neighbours.
answer('act/summer/info', call => offerPage(call, 'summer'))
answer(
  'act/summer/redeem',
  () => textPage('资料领取', '<p>把领取码发给带班老师，资料当天发到你的微信。</p>'),
  'guest',
)
answer('act/summer/type_action', ({ user, fields }) => chooseExamType(user, 'summer', fields.type))
answer('act/summer/free_action', ({ user, fields }) => claimOffer(user, 'summer', fields.id))

/** The app also sends requests to `dough_action` and `ms_action` for the campaign of the Mid-Autumn Festival. */
answer('act/summer/dough_action', ({ user }) => openGroup(user))
answer('act/summer/ms_action', ({ user, fields }) => orderSeckill(user, fields))

answer('act/summer/lottery', ({ user }) => wheelPage(user))
// Does the same as `type_action`. Both store the choice under 'summer', so an exam chosen at the
// wheel also counts for the campaign's other pages.
answer('act/summer/lottery_type', ({ user, fields }) => chooseExamType(user, 'summer', fields.type))
// The wheel gets the address of the request as well as the user, here and for the log.
answer('act/summer/lottery_action', ({ user, request }) => drawOnWheel(user, request.url))
answer('act/summer/lottery_log', ({ user, fields, request }) => wheelLog(user, fields, request.url))
answer('act/summer/share_action', ({ user }) => shareWheel(user))
answer('act/summer/lottery_receive', ({ user, fields }) => receivePrize(user, fields.id))
