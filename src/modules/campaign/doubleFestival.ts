import { apis } from '@/request/api'
import { useProductOffer } from './useProductOffer'

/** A product of the double festival, for both routes that show these products. */
export const useDoubleFestivalOffer = () =>
  useProductOffer(
    {
      info: apis.moon_info,
      type: apis.moon_type_action,
      claim: apis.moon_free_action,
      openGroup: apis.summer_dough_action,
      seckill: apis.summer_ms_action,
    },
    'pages/activity/welfare/index',
  )
