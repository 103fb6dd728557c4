import { apis } from '@/request/api'
import { useProductOffer } from './useProductOffer'

/** Two routes show the products of the double festival. */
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
