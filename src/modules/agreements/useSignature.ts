import { reactive } from 'vue'
import { $http, apis, recordOf, refused } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { onShow } from '@/runtime/page'

/**
 * The user's own signature: drawn in a `SignatureCard` and kept by the server, which puts the newest one under whatever
 * is signed next. `reload` asks for the record again that `take` hears of.
 */
export function useSignature(reload: () => Promise<void>) {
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
    saving: false,

    /** Takes over what a record tells of an earlier signature. */
    take(address: string | null | undefined) {
      if (fresh) return
      unsure = false
      signature.address = address || ''
      if (!signature.saving) signature.drawing = ''
    },

    async save(drawing: string) {
      if (signature.saving) return
      signature.drawing = drawing
      signature.saving = true
      const res = await $http<{ url?: string }>(apis.contractSign, { base64: drawing }, { type: 'post' })
      const url = recordOf(res)?.url
      if (url) {
        signature.address = url
        fresh = true
        unsure = false
        msg('保存成功！')
      } else {
        signature.drawing = ''
        if (!refused(res)) {
          fresh = false
          unsure = true
          await reload()
        }
      }
      signature.saving = false
    },

    /** Whether something can be signed now; says so if a signature is missing. */
    async ready(): Promise<boolean> {
      if (signature.saving) return false
      if (unsure) {
        signature.saving = true
        await reload()
        signature.saving = false
        if (unsure) return false
      }
      if (!signature.address) msg('请先进行签字！')
      return !!signature.address
    },
  })
  return signature
}

export type Signature = ReturnType<typeof useSignature>
