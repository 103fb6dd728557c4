import { reactive } from 'vue'
import { $http, apis, recordOf, refused } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { onShow } from '@/runtime/page'

/**
 * The user's signature. They draw it in a `SignatureCard`, and the server stores it. When the user signs an agreement
 * or a receipt, the server puts the newest signature on it.
 * `reload` must load the page's agreement or receipt again, and then call `take` with the signature that came with it.
 */
export function useSignature(reload: () => Promise<unknown>) {
  const { busy: saving, alone } = oneAtATime()
  /**
   * Whether the server's answer to the upload of a signature was lost. The server may then have either the old or the
   * new signature.
   */
  let unsure = false
  /**
   * Whether the user has saved a new signature since the page came on screen. While this is true, `take` ignores the
   * signatures that the server sends: its answer to a request from before the saving may still contain the old one.
   */
  let savedSinceShow = false
  onShow(() => {
    savedSinceShow = false
  })

  const signature = reactive({
    /** Whether the `SignatureCard` is open. */
    open: false,
    /** The web address of the saved signature. Empty if there is none. */
    address: '',
    /**
     * The signature that the user has just drawn. Until the saved one is loaded again, this picture is shown instead.
     */
    drawing: '',
    /**
     * Whether a newly drawn signature is being sent. Until it has arrived, the user can't sign the agreement or
     * receipt, because the server would put the old signature on it.
     */
    saving,

    /** Call this with the signature's address each time the agreement or receipt has been loaded. */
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

    /** Whether the user can sign now. If there is no saved signature yet, a toast asks the user to draw one. */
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
