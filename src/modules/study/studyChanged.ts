import { readonly, ref } from 'vue'
import { insideApp } from '@/config/edition'
import { tellStudyChanged } from '@/platform/webView'

const count = ref(0)
export const studyChanges = readonly(count)

/**
 * Called when the user may have got a new course or made progress. The user's courses from `useStudyItems` then load
 * again as soon as they are on screen.
 */
export function studyChanged() {
  count.value++
  if (insideApp()) tellStudyChanged()
}
