/** The drawn head of people and channels without a picture; the app's own file, so that posters can be read. */
export const defaultFace = '/static/new_index/default_head.png'
