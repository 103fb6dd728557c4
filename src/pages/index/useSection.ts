import { ref } from 'vue'

/** Loads what a section shows. `ask` tells whether it came. */
export function useSection(isThere: () => boolean, ask: () => Promise<boolean>) {
  const state = ref<'loading' | 'failed' | 'loaded'>()

  /** When the section is opened: until something is there. */
  async function load() {
    if (state.value === 'loading' || isThere()) return
    state.value = 'loading'
    let came = false
    try {
      came = await ask()
    } finally {
      state.value = came ? 'loaded' : 'failed'
    }
  }

  /** When the page is shown: what came stays, whatever it holds. */
  async function show() {
    if (state.value !== 'loaded') await load()
  }

  return { state, load, show }
}
