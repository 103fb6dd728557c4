import { apis } from '@/request/api'

/** The picture of a person, or a drawn head for those without one. */
export const faceOf = (person?: { avatar?: string }) =>
  person?.avatar || `${apis.imgBase0}/new_index/default_head.png`
