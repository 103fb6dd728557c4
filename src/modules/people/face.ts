/**
 * The picture for people and channels that have none. It belongs to the app itself: with a picture from another server,
 * a poster on a canvas might not be readable and couldn't be saved.
 */
export const defaultFace = '/static/new_index/default_head.png'
