import { readonly, ref } from 'vue'
import { insideApp } from '@/config/edition'
import { tellStudyChanged } from '@/platform/webView'

const count = ref(0)
export const studyChanges = readonly(count)

/**
 * Called when the user may have got a new course or made progress. Each list of the user's courses then loads again as
 * soon as it is on screen.
 */
export function studyChanged() {
  count.value++
  if (insideApp()) tellStudyChanged()
}
