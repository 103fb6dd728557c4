import { readonly, ref } from 'vue'
import { insideApp } from '@/config/edition'
import { tellStudyChanged } from '@/platform/webView'

const count = ref(0)
export const studyChanges = readonly(count)

/** The user may have got something new to study, or further in it: the lists renew as soon as they are on screen. */
export function studyChanged() {
  count.value++
  if (insideApp()) tellStudyChanged()
}
