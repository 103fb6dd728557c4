import { answer, success } from '../../answers'
import {
  campaignShare,
  chooseExamType,
  claimOffer,
  offerPage,
  offerRows,
  scanPage,
} from '../../data/campaignOffers'
import { picture } from '../../pictures'

answer('act/moon/welfare', ({ user }) =>
  success({
    lists: offerRows('moon', 1, 2, 3, 4),
    share: {
      ...campaignShare(user, '双节同庆，本群福利开领'),
      back_img: picture('banner', '双节同庆\n好课免费领'),
    },
  }),
)

answer('act/moon/scan', ({ user, fields }) => scanPage(user, 'moon', fields.id))
answer('act/moon/info', ({ user, fields }) => offerPage(user, 'moon', fields))
answer('act/moon/type_action', ({ user, fields }) => chooseExamType(user, 'moon', fields.type))
answer('act/moon/free_action', ({ user, fields }) => claimOffer(user, 'moon', fields.id))
