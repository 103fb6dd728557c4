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

/** What the sheet shows of a gift before it is sent. */
export interface ClaimProduct {
  info: { image: string; title: string }
  specs?: Spec[]
  address?: AddressRecord | null
}

interface ClaimChoice {
  /** 0: there is nothing to choose. */
  spec_id: number
  address?: AddressRecord
}

/** All that one claim needs, with what is marked on the gift's card, so that no other gift's choice is sent. */
export interface Claim {
  /** By post, so it asks for an address. */
  shipped: boolean
  /** Gives the sheet its content; without it the gift is claimed at once. */
  load?: () => Promise<ServerAnswer<ClaimProduct>>
  /** The specs on the gift's card, and the one marked there. The sheet shows them unless its answer has others. */
  options?: Spec[]
  spec_id?: number
  /** false: it can be claimed without a choice. */
  needsSpec?: boolean
  post: (choice: ClaimChoice) => Promise<ServerAnswer<unknown>>
  /** After a success. */
  done?: (msg: string) => void
  /** Shows what a success changed, once its message could be read. Nothing else is claimed before. */
  reload?: () => Promise<unknown>
  /** After a lost answer: shows whether the gift was claimed. Without it, `reload` does that. */
  recheck?: () => Promise<unknown>
  /** Whether the page shows it as claimed; then the sheet closes. */
  isClaimed?: () => boolean
  /** What is said when an address is missing. */
  addressMissing?: string
  /** The user closed the sheet. */
  closed?: () => void
}

/** Claims gifts, one at a time. Some ask for a spec and an address first, in the `ClaimSheet`. */
export function useClaim() {
  const page = usePage()
  const { busy, alone } = oneAtATime()
  /** The one that was begun last. */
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
    /** 0: none chosen. */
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
    // The address on screen may have been changed or deleted, or the first one added.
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

  /** Opens the sheet, or claims at once what needs none. */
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
