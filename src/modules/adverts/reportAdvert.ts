import { $quiet, apis } from '@/request/api'

/** Reports a tapped advert, by its slot. */
export const reportAdvert = (type: number) => $quiet(apis.advert_advert_view, { type }, { type: 'post' })
