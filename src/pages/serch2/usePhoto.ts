import { type Ref, ref } from 'vue'
import { sendPicture } from '@/modules/pictures/uploadPicture'
import { apis, recordOf, refused } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'
import { storage } from '@/runtime/storage'

const key = 'search_photo_checked'

/** How many characters the search field takes at most. */
export const maxLength = 500

/**
 * The search by photo ("拍照搜索"): the server reads the question in the photo, and the text is put into the search field,
 * where the user can correct it. Before each photo a tip appears, until the user switches it off for good.
 */
export function usePhoto(text: Ref<string>, onRead: () => void) {
  const page = usePage()
  /** Whether the user has ticked "下次不再提示" (don't show this tip again). */
  const neverAgain = ref(!!storage.get(key))
  const tipNeeded = ref(!neverAgain.value)
  const tipShown = ref(false)
  let latest = 0

  /** Called when the user taps "我知道了" below the advice on taking photos. The same tap also opens the camera. */
  function closeTip() {
    tipShown.value = false
    if (!neverAgain.value) return
    storage.set(key, 1)
    tipNeeded.value = false
  }

  async function recognize([photo]: File[]) {
    const mine = ++latest
    const before = text.value
    const endLoading = page.showLoading('识别中...')
    const res = await sendPicture<{ keyword: string }>(apis.searchExams, photo!)
    endLoading()
    if (mine !== latest) return
    const keyword = recordOf(res, 'keyword')?.keyword
    if (!keyword) return msg((refused(res) && res.msg) || '上传失败请重试！')
    // If the user has typed another text while the photo was read, that text stays in the field.
    if (text.value && text.value !== before) return
    text.value = keyword.slice(0, maxLength)
    onRead()
  }

  return { neverAgain, tipNeeded, tipShown, closeTip, recognize }
}

export type Photo = ReturnType<typeof usePhoto>
