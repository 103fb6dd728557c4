import { computed, ref, watch } from 'vue'
import { pageByLength, usePagedList } from '@/modules/lists/usePagedList'
import { $quiet, apis, recordOf } from '@/request/api'
import { useRenewal } from '@/request/reload'
import { studyChanges } from './studyChanged'
import type { StudyItem } from './studyItem'

interface Category {
  name: string
  type: number
}

/**
 * The courses, exam points and class packages that the user studies, one category at a time. A link may name the `type`
 * of the category that is shown first.
 */
export function useStudyItems(firstType?: string) {
  const type = ref(Number(firstType) || 1)
  const categories = ref<Category[]>([])
  const keyword = ref('')
  const position = computed(() =>
    Math.max(
      0,
      categories.value.findIndex(category => category.type === type.value),
    ),
  )

  /**
   * The search text for which the shown entries were loaded. The next page of entries needs the same text, but
   * `keyword` changes as soon as the user types.
   */
  let searched = ''

  const list = usePagedList<StudyItem>(async (page, request) => {
    if (page === 1 && request !== $quiet) searched = keyword.value
    const answer = recordOf(
      await request<{ types?: Category[]; lists?: StudyItem[] }>(apis.studyList, {
        page,
        type: type.value,
        keyword: searched || undefined,
      }),
    )
    if (!answer) return undefined
    if (!categories.value.length) categories.value = answer.types ?? []
    return pageByLength(answer.lists)
  })

  useRenewal(studyChanges, list.renew)
  watch(keyword, text => {
    if (!text && searched) list.reset()
  })

  /**
   * Shows another category. The old rows disappear before the new ones are loaded, since they would already look and
   * open like rows of the new category.
   */
  function chooseCategory(index: number) {
    const isSame = index === position.value
    type.value = categories.value[index]!.type
    list.reset({ keep: isSame })
  }

  return { type, categories, keyword, position, list, chooseCategory }
}

export type StudyItems = ReturnType<typeof useStudyItems>
