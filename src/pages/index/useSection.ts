import { ref } from 'vue'
import { $http, $quiet, type Http } from '@/request/api'
import { onShow } from '@/runtime/page'
import { visits } from '@/runtime/visits'

/**
 * Loads what a section shows. `ask` tells whether it came. All of that stays until it may be old, but for the user's
 * figures: each time the page is shown, `askFigures` asks for them anew and gives what takes them over, or nothing if they
 * didn't come.
 */
export function useSection(
  isThere: () => boolean,
  ask: (request: Http) => Promise<boolean>,
  askFigures?: (request: Http) => Promise<(() => void) | undefined>,
) {
  const state = ref<'loading' | 'failed' | 'loaded'>()
  /** The user may have practised since the figures came. */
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

  /** When the section is opened: until something is there. */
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
    // What changed meanwhile may be missing in it.
    if (came && visit !== visits.value) await renew()
  }

  /** When the page is shown: what came stays, whatever it holds. */
  async function show(request = $http) {
    await (state.value === 'loaded' ? renew() : load(request))
  }

  return { state, load, show }
}
