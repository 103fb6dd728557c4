export type Edition = 'app' | 'web'

let current: Edition = 'web'

/** Set once, by the entry page, before anything else runs. */
export const setEdition = (edition: Edition) => {
  current = edition
}

export const edition = () => current
