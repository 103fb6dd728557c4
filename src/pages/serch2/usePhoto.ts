import { type Ref, ref } from 'vue'
import { sendPicture } from '@/modules/pictures/uploadPicture'
import { apis, recordOf, refused } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'
import { storage } from '@/runtime/storage'

const key = 'search_photo_checked'

/**
 * "拍照搜索": the text of a photographed question goes into the search field, where it can be corrected. Before the photo,
 * a tip that can be switched off for good.
 */
export function usePhoto(txt: Ref<string>, onRead: () => void) {
  const page = usePage()
  /** "下次不再提示" is ticked. */
  const checked = ref(!!storage.get(key))
  const tipNeeded = ref(!checked.value)
  const tipShown = ref(false)
  let latest = 0

  /** "我知道了": the camera opens by the same tap. */
  function serchPhoto() {
    tipShown.value = false
    if (!checked.value) return
    storage.set(key, 1)
    tipNeeded.value = false
  }

  async function recognize([photo]: File[]) {
    const mine = ++latest
    const before = txt.value
    const endLoading = page.showLoading('识别中...')
    const res = await sendPicture<{ keyword: string }>(apis.searchExams, photo!)
    endLoading()
    if (mine !== latest) return
    const keyword = recordOf(res, 'keyword')?.keyword
    if (!keyword) return msg((refused(res) && res.msg) || '上传失败请重试！')
    // What was typed meanwhile is newer.
    if (txt.value && txt.value !== before) return
    txt.value = keyword.slice(0, 500)
    onRead()
  }

  return { checked, tipNeeded, tipShown, serchPhoto, recognize }
}

export type Photo = ReturnType<typeof usePhoto>
