export type Edition = 'app' | 'web'

let current: Edition = 'web'

/** Sets whether the phone app or the web edition runs. Called once, before anything else. */
export const setEdition = (edition: Edition) => {
  current = edition
}

export const edition = () => current

/**
 * The phone app gives this name to the frames in which it shows web pages. The name tells the pages that they are
 * inside the app, but other sites could use it, too. A frame keeps its name when it loads another page.
 */
export const hostedFrame = 'lanchuan-app'

export const isFramed = () => window.parent !== window

/** Whether this is the web edition in a web view of the phone app. */
export const insideApp = () => current === 'web' && window.name === hostedFrame && isFramed()
