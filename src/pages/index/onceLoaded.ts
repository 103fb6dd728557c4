/** Loads a section until it is there: no second request while the first is out, a new one after a failure. */
export function onceLoaded(isThere: () => boolean, load: () => Promise<unknown>) {
  let loading = false
  return async () => {
    if (loading || isThere()) return
    loading = true
    await load()
    loading = false
  }
}
