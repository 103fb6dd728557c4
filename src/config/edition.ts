export type Edition = 'app' | 'web'

let current: Edition = 'web'

/** Set once, by the entry page, before anything else runs. */
export const setEdition = (edition: Edition) => {
  current = edition
}

export const edition = () => current

/** The phone app gives this name to its frames for web pages. A frame keeps the name when it loads another page. */
export const hostedFrame = 'lanchuan-app'

export const isFramed = () => window.parent !== window

/** Whether this is the web edition in a web view of the phone app. */
export const insideApp = () => current === 'web' && window.name === hostedFrame && isFramed()
