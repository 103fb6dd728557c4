import { apis } from '@/request/api'
import { useProductOffer } from './useProductOffer'

/**
 * The state of a page with one product of the campaign for National Day and the Mid-Autumn Festival, which often fall
 * together ("double festival"). Two routes show such a page.
 */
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
