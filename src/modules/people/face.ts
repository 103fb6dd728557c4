/**
 * The picture for people and channels that have none. Its file is part of the app, because it is also drawn on posters:
 * browsers may refuse to save a canvas that contains a picture from another server.
 */
export const defaultFace = '/static/new_index/default_head.png'
