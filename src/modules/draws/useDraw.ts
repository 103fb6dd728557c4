import { type Ref, reactive } from 'vue'
import { recordOf, type ServerAnswer } from '@/request/api'

interface Draw<Prize, Result> {
  prizes: Ref<Prize[]>
  post: () => Promise<ServerAnswer<Result>>
  /** Of the prize that the server has drawn. */
  prizeId: (result: Result) => string | number | undefined
  /** Once the wheel is at rest; the next draw waits for it. `prize` is missing where what was won isn't on show. */
  done: (result: Result, prize?: Prize) => void | Promise<void>
}

/** One draw after the other, once the prizes are there. Nothing turns before the server has named one. */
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

  /** The wheel has come to rest. */
  async function rested() {
    if (state.landing !== undefined) await finish(draw.prizes.value[state.landing])
  }

  const state = reactive({
    busy: false,
    /** The place of the prize at which the wheel comes to rest. */
    landing: undefined as number | undefined,
    start,
    rested,
    /** Resolves at once unless a draw is under way, and then with its end: what would tell the prize waits for it. */
    ended: () => turn,
  })
  return state
}
