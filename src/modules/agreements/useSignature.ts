import { reactive } from 'vue'
import { $http, apis, recordOf, refused } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { onShow } from '@/runtime/page'

/**
 * The user's own signature: drawn in a `SignatureCard` and kept by the server, which puts the newest one under whatever
 * is signed next. `reload` asks for the record again that `take` hears of.
 */
export function useSignature(reload: () => Promise<void>) {
  const { busy: saving, alone } = oneAtATime()
  /** An upload's answer was lost: the server may have either signature. */
  let unsure = false
  /** Saved since the page was shown: answers asked for before don't know it. */
  let fresh = false
  onShow(() => {
    fresh = false
  })

  const signature = reactive({
    /** Its card is open. */
    open: false,
    /** Address of the one that the server has. */
    address: '',
    /** The last drawing, from the moment it is sent. */
    drawing: '',
    /** A drawing is on its way: nothing may be signed until it's known which signature counts. */
    saving,

    /** Takes over what a record tells of an earlier signature. */
    take(address: string | null | undefined) {
      if (fresh) return
      unsure = false
      signature.address = address || ''
      if (!signature.saving) signature.drawing = ''
    },

    save: (drawing: string) =>
      alone(async () => {
        signature.drawing = drawing
        const res = await $http<{ url?: string }>(apis.contractSign, { base64: drawing }, { type: 'post' })
        const url = recordOf(res)?.url
        if (url) {
          signature.address = url
          fresh = true
          unsure = false
          return msg('保存成功！')
        }
        signature.drawing = ''
        if (refused(res)) return
        fresh = false
        unsure = true
        await reload()
      }),

    /** Whether something can be signed now; says so if a signature is missing. */
    async ready(): Promise<boolean> {
      if (saving.value) return false
      if (unsure) await alone(reload)
      if (unsure) return false
      if (!signature.address) msg('请先进行签字！')
      return !!signature.address
    },
  })
  return signature
}

export type Signature = ReturnType<typeof useSignature>
