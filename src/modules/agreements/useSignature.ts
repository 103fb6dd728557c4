import { reactive } from 'vue'
import { $http, apis, recordOf, refused } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { onShow } from '@/runtime/page'

/**
 * The user's signature: drawn in a `SignatureCard` and kept by the server, which uses the newest one for whatever is
 * signed next. `reload` loads the agreement or receipt again; the page then passes the signature in that record to
 * `take`.
 */
export function useSignature(reload: () => Promise<unknown>) {
  const { busy: saving, alone } = oneAtATime()
  /** The answer to an upload was lost: the server may have the old or the new signature. */
  let unsure = false
  /** A signature was saved since the page was shown: answers to earlier requests don't have it. */
  let savedSinceShow = false
  onShow(() => {
    savedSinceShow = false
  })

  const signature = reactive({
    /** Whether the `SignatureCard` is open. */
    open: false,
    /** The address of the signature on the server. */
    address: '',
    /** The new drawing, shown from the moment it is sent until the page has loaded the signature again. */
    drawing: '',
    /** A drawing is being sent: until the server has it, nothing may be signed. */
    saving,

    /** Takes the signature's address from a record that was loaded. */
    take(address: string | null | undefined) {
      if (savedSinceShow) return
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
          savedSinceShow = true
          unsure = false
          return msg('保存成功！')
        }
        signature.drawing = ''
        if (refused(res)) return
        savedSinceShow = false
        unsure = true
        await reload()
      }),

    /** Whether the user can sign now. Without a signature, a toast asks for one. */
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
