import { reactive, watch } from 'vue'
import {
  type AddressRecord,
  addressChanges,
  currentAddress,
  takeOwnAddress,
} from '@/modules/address/addresses'
import { studyChanged } from '@/modules/study/studyChanged'
import { $quiet, recordOf, type ServerAnswer } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { onShow, usePage } from '@/runtime/page'

interface Spec {
  id: number
  name: string
}

/** What `ClaimSheet` shows about a gift before the user claims it. */
export interface ClaimProduct {
  info: { image: string; title: string }
  specs?: Spec[]
  address?: AddressRecord | null
}

interface ClaimChoice {
  /** The id of the chosen spec (a variant of the gift, like its colour). 0: the gift can be claimed without a spec. */
  spec_id: number
  address?: AddressRecord
}

/**
 * Everything needed to claim one gift, including which spec the user has chosen on the gift's card. So a spec that was
 * chosen for another gift is never sent.
 */
export interface Claim {
  /** true: the gift comes by post, so the user is asked for an address. */
  shipped: boolean
  /**
   * Loads the content of the sheet where the user chooses a spec (a variant of the gift) and an address. Without this
   * function, there is no such sheet: the gift is claimed at once.
   */
  load?: () => Promise<ServerAnswer<ClaimProduct>>
  /**
   * The specs that the gift's card on the page offers. `spec_id`: the id of the chosen one. The sheet that opens before
   * the claim offers the same specs, unless `load` brings others.
   */
  options?: Spec[]
  spec_id?: number
  /** false: the gift can be claimed without choosing a spec. */
  needsSpec?: boolean
  post: (choice: ClaimChoice) => Promise<ServerAnswer<unknown>>
  /** Called with the server's message when the gift has been claimed. */
  done?: (msg: string) => void
  /**
   * Loads the page's data again after the gift has been claimed and the user has had time to read the message. Until
   * the data have come, no other gift can be claimed.
   */
  reload?: () => Promise<unknown>
  /**
   * Called if the server's answer to the claim was lost, to find out whether the gift was claimed. Without this
   * function, `reload` does that.
   */
  recheck?: () => Promise<unknown>
  /** Whether the page's data says that the gift is already claimed. If so, the sheet closes. */
  isClaimed?: () => boolean
  /** The message if the user hasn't chosen an address. */
  addressMissing?: string
  /** Called when the user has closed the sheet without claiming the gift. */
  closed?: () => void
}

/** Claims gifts, one at a time. For some gifts, the `ClaimSheet` first asks the user for a spec and an address. */
export function useClaim() {
  const page = usePage()
  const { busy, alone } = oneAtATime()
  /** The claim that was begun last. */
  let current: Claim | undefined
  const certain = makeCertain(
    (_, claim: Claim) => (claim.recheck ?? claim.reload)?.(),
    claim => !!claim.isClaimed?.(),
  )

  const state = reactive({
    busy,
    show: false,
    product: undefined as ClaimProduct['info'] | undefined,
    specs: [] as Spec[],
    /** The id of the chosen spec. 0: the user hasn't chosen one yet. */
    spec_id: 0,
    shipped: false,
    address: undefined as AddressRecord | undefined,
    start,
    submit,
  })

  let knownChanges = addressChanges()

  onShow(() => {
    const picked = takeOwnAddress()
    if (state.show && picked) state.address = picked
    // The user may come back from the address book, where they have changed or deleted the address on screen, or added
    // their first one. So the address is loaded again.
    else if (state.show && knownChanges !== addressChanges())
      alone(async () => {
        state.address = await currentAddress(state.address, $quiet)
      })
    knownChanges = addressChanges()
  })
  watch(
    () => state.show,
    open => !open && current?.closed?.(),
  )

  /**
   * Begins to claim a gift: opens the sheet where the user chooses a spec and an address. A gift that needs no sheet is
   * claimed at once.
   */
  function start(next: Claim) {
    return alone(async () => {
      current = next
      state.specs = []
      state.spec_id = 0
      state.shipped = next.shipped
      if (!next.load) return send(next)
      const answer = recordOf(await next.load())
      if (!answer?.info) return
      state.product = answer.info
      if (answer.specs?.length) state.specs = answer.specs
      else {
        state.specs = next.options ?? []
        state.spec_id = next.spec_id ?? 0
      }
      state.address = answer.address?.id ? answer.address : undefined
      state.show = true
    })
  }

  function submit() {
    return alone(async () => current && send(current))
  }

  async function send(claim: Claim) {
    const spec_id = state.specs.length ? state.spec_id : (claim.spec_id ?? 0)
    const hasChoice = state.specs.length > 0 || !!claim.options?.length
    if (!spec_id && (claim.needsSpec ?? hasChoice)) return msg('请选择规格')
    const address = claim.shipped ? state.address : undefined
    if (claim.shipped && !address) return msg(claim.addressMissing ?? '请选择地址')
    const res = await certain(claim.post({ spec_id, address }), claim)
    const isDone = res?.code === 1
    if (!isDone && !claim.isClaimed?.()) return
    studyChanged()
    current = undefined
    state.show = false
    if (!isDone) return
    claim.done?.(res.msg)
    if (!claim.reload) return
    msg(res.msg)
    await new Promise<void>(resolve => page.later(1500, resolve))
    await claim.reload()
  }

  return state
}

export type ClaimState = ReturnType<typeof useClaim>
