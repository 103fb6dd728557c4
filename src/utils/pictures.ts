import { settings } from '@/config/settings'

/** The web address of the app's own pictures that aren't installed with the app, but loaded when they are needed. */
export const appPictures = `${settings.fileHost}/static`

/** Puts the address of the picture server in front of a picture's path. A complete web address stays as it is. */
export const pictureAddress = (path: string) => (path.includes('http') ? path : settings.imageHost + path)
