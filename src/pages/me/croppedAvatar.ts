import { leftover } from '@/request/leftovers'
import { isText } from '@/utils/shapes'

/** The cropped picture as a data URL. It is kept until the user saves it or gives up, and is empty after that. */
export const croppedAvatar = leftover('avatar_img', isText)
