import { settings } from '@/config/settings'

/** Where pictures of the app lie that don't come with it. */
export const appPictures = `${settings.fileHost}/static`

/** Completes a picture's path; a whole web address stays as it is. */
export const pictureAddress = (path: string) => (path.includes('http') ? path : settings.imageHost + path)
