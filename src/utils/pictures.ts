import { settings } from '@/config/settings'

/** Completes a picture's path; a whole web address stays as it is. */
export const prefix = (path: string) => (path.includes('http') ? path : settings.imageHost + path)
