import { type Ref, reactive } from 'vue'
import { recordOf, type ServerAnswer } from '@/request/api'

interface Draw<Prize, Result> {
  prizes: Ref<Prize[]>
  post: () => Promise<ServerAnswer<Result>>
  /** Reads the id of the drawn prize from the server's answer. */
  prizeId: (result: Result) => string | number | undefined
  /**
   * Called when the wheel has stopped. The user can't draw again before this function has ended. `prize` is missing if
   * the drawn prize isn't on the wheel.
   */
  done: (result: Result, prize?: Prize) => void | Promise<void>
}

/**
 * Lets the user draw prizes on a wheel, one at a time. Nothing happens before the prizes are loaded. The wheel turns
 * only after the server has named the drawn prize.
 */
export function useDraw<Prize extends { id: string | number }, Result>(draw: Draw<Prize, Result>) {
  let result: Result | undefined
  let turn = Promise.resolve()
  let endTurn = () => {}

  async function finish(prize?: Prize) {
    endTurn()
    const won = result
    result = undefined
    state.landing = undefined
    try {
      if (won) await draw.done(won, prize)
    } finally {
      state.busy = false
    }
  }

  async function start() {
    if (state.busy || !draw.prizes.value.length) return
    state.busy = true
    turn = new Promise(resolve => {
      endTurn = resolve
    })
    result = recordOf(await draw.post())
    const id = result && String(draw.prizeId(result))
    const place = draw.prizes.value.findIndex(prize => String(prize.id) === id)
    if (place < 0) await finish()
    else state.landing = place
  }

  /** To be called when the wheel has stopped. */
  async function rested() {
    if (state.landing !== undefined) await finish(draw.prizes.value[state.landing])
  }

  const state = reactive({
    busy: false,
    /** The index of the prize at which the wheel stops. */
    landing: undefined as number | undefined,
    start,
    rested,
    /**
     * Resolves when no draw is under way. The list of won prizes is loaded only then: it would give away the prize
     * while the wheel still turns.
     */
    ended: () => turn,
  })
  return state
}
