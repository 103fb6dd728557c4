import { settings } from '@/config/settings'

/** The folder on the web with those of the app's own pictures that aren't part of its package. */
export const appPictures = `${settings.fileHost}/static`

/** Completes a picture's path; a whole web address stays as it is. */
export const pictureAddress = (path: string) => (path.includes('http') ? path : settings.imageHost + path)
