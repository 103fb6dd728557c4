import { ref } from 'vue'
import { $http, $quiet, type Http } from '@/request/api'
import { onShow } from '@/runtime/page'
import { visits } from '@/runtime/visits'

/**
 * Loads the data of a section. `ask` loads all of the data and tells whether that succeeded. It runs again only when
 * the data may be outdated. The user's figures change more often, so `askFigures` loads them each time the page is
 * shown. `askFigures` returns a function that puts the new figures on screen, or nothing if they couldn't be loaded.
 */
export function useSection(
  isThere: () => boolean,
  ask: (request: Http) => Promise<boolean>,
  askFigures?: (request: Http) => Promise<(() => void) | undefined>,
) {
  const state = ref<'loading' | 'failed' | 'loaded'>()
  /** Whether the user may have practised since the figures were loaded. */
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

  /** For opening a section: loads the data if there is none yet, otherwise renews it if it may be outdated. */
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
    // Something may have changed while the answer was on its way, so the data is asked for again.
    if (came && visit !== visits.value) await renew()
  }

  /** For returning to the page: data that was loaded once is only renewed, even if it is empty. */
  async function show(request = $http) {
    await (state.value === 'loaded' ? renew() : load(request))
  }

  return { state, load, show }
}
