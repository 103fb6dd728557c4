import { leftover } from '@/request/leftovers'
import { isText } from '@/utils/shapes'

/** The picture itself, from the cropping until it is saved or given up; empty afterwards. */
export const croppedAvatar = leftover('avatar_img', isText)
