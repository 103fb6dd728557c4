import { reactive, watch } from 'vue'
import {
  type AddressRecord,
  addressChanges,
  currentAddress,
  takePickedAddress,
} from '@/modules/address/addresses'
import { studyChanged } from '@/modules/study/useStudyItems'
import { type Answer, recordOf } from '@/request/api'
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

export interface ClaimChoice {
  /** 0: there is nothing to choose. */
  spec_id: number
  address?: AddressRecord
}

/** All that one claim needs: what is marked on the card goes along, so that no other gift's choice can. */
export interface Claim {
  /** By post, so it asks for an address. */
  shipped: boolean
  /** Gives the sheet its content; without it the gift is claimed at once. */
  load?: () => Promise<Answer<ClaimProduct>>
  /** What is chosen among on the card, and marked there. The sheet shows it, too, unless it has specs of its own. */
  options?: Spec[]
  spec_id?: number
  /** false: it can be claimed without a choice. */
  needsSpec?: boolean
  post: (choice: ClaimChoice) => Promise<Answer<unknown>>
  /** After a success. */
  done?: (msg: string) => void
  /** Shows what a success changed, once its message could be read. Nothing else is claimed before. */
  reload?: () => Promise<unknown>
  /** After a lost answer it may have been claimed: shows what is true, by itself by `reload`. */
  recheck?: () => Promise<unknown>
  /** Whether the page shows it as claimed; then the sheet closes. */
  isHad?: () => boolean
  /** What is said when an address is missing. */
  addressMissing?: string
  /** The user closed the sheet. */
  closed?: () => void
}

/** Claims gifts, one at a time. Some ask for a spec and an address first, in the `ClaimSheet`. */
export function useClaim() {
  const page = usePage()
  const { busy, alone } = oneAtATime()
  let gift: Claim | undefined
  const certain = makeCertain(() => (gift?.recheck ?? gift?.reload)?.())

  const state = reactive({
    busy,
    show: false,
    product: undefined as ClaimProduct['info'] | undefined,
    specs: [] as Spec[],
    /** 0: none chosen. */
    spec_id: 0,
    shipped: false,
    address: undefined as AddressRecord | undefined,
    claim,
    submit,
  })

  let knownChanges = addressChanges()

  onShow(() => {
    const picked = state.show && takePickedAddress()
    if (picked) state.address = picked
    // The address on screen may have been changed or deleted, or the first one added.
    else if (state.show && knownChanges !== addressChanges())
      alone(async () => {
        state.address = await currentAddress(state.address)
      })
    knownChanges = addressChanges()
  })
  watch(
    () => state.show,
    open => !open && gift?.closed?.(),
  )

  /** A tap on a gift that may be claimed. */
  function claim(next: Claim) {
    return alone(async () => {
      gift = next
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
    return alone(async () => gift && send(gift))
  }

  async function send(claimed: Claim) {
    const spec_id = state.specs.length ? state.spec_id : (claimed.spec_id ?? 0)
    const hasChoice = state.specs.length > 0 || !!claimed.options?.length
    if (!spec_id && (claimed.needsSpec ?? hasChoice)) return msg('请选择规格')
    const address = claimed.shipped ? state.address : undefined
    if (claimed.shipped && !address) return msg(claimed.addressMissing ?? '请选择地址')
    const res = await certain(claimed.post({ spec_id, address }))
    const isDone = res?.code === 1
    if (!isDone && !claimed.isHad?.()) return
    studyChanged()
    gift = undefined
    state.show = false
    if (!isDone) return
    claimed.done?.(res.msg)
    if (!claimed.reload) return
    msg(res.msg)
    await new Promise<void>(resolve => page.later(1500, resolve))
    await claimed.reload()
  }

  return state
}

export type ClaimState = ReturnType<typeof useClaim>
