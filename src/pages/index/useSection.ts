import { ref } from 'vue'
import { $http, $quiet, type Http } from '@/request/api'
import { onShow } from '@/runtime/page'
import { visits } from '@/runtime/visits'

/**
 * Loads the data of a section of the home page. `ask` loads all of the data and tells whether that succeeded. It is
 * called again when the data may be out of date. `askFigures` renews the user's figures each time the page is shown,
 * because they change more often. It gives a function that puts the new figures on screen, or undefined if they
 * couldn't be loaded.
 */
export function useSection(
  isThere: () => boolean,
  ask: (request: Http) => Promise<boolean>,
  askFigures?: (request: Http) => Promise<(() => void) | undefined>,
) {
  const state = ref<'loading' | 'failed' | 'loaded'>()
  /**
   * Whether the user's figures, like the number of answered questions, may be out of date: the user may have practised
   * on another page since they were loaded.
   */
  let mayBeOld = false
  let renewals = 0
  let visit = visits.value

  onShow(() => {
    mayBeOld = true
  })

  async function renew() {
    if (visit !== visits.value) {
      visit = visits.value
      mayBeOld = false
      await ask($quiet)
      return
    }
    if (!mayBeOld || !askFigures) return
    mayBeOld = false
    const mine = ++renewals
    const takeOver = await askFigures($quiet)
    if (mine !== renewals) return
    if (takeOver) takeOver()
    else mayBeOld = true
  }

  /**
   * Called when a section is opened. Loads its data if there is none yet, otherwise renews the data if it may be out of
   * date.
   */
  async function load(request = $http) {
    if (state.value === 'loading') return
    if (isThere()) return renew()
    state.value = 'loading'
    visit = visits.value
    mayBeOld = false
    let came = false
    try {
      came = await ask(request)
    } finally {
      state.value = came ? 'loaded' : 'failed'
    }
    // The data may have gone out of date while it was loading, for example if the user was away for some minutes. So it
    // is loaded again.
    if (came && visit !== visits.value) await renew()
  }

  /**
   * Called when the page is shown. Data that was loaded before is only renewed, even if it was empty: `load` would show
   * the loading sign again.
   */
  async function show(request = $http) {
    await (state.value === 'loaded' ? renew() : load(request))
  }

  return { state, load, show }
}
