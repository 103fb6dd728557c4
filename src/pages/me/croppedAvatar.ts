import { leftover } from '@/request/leftovers'
import { isText } from '@/utils/shapes'

/**
 * The picture that the user has cropped as a new avatar, as a data URL. It is empty again once the user has saved it or
 * has left the form without saving.
 */
export const croppedAvatar = leftover('avatar_img', isText)
