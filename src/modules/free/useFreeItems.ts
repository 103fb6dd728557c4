import { computed, type Ref, ref, watch } from 'vue'

export interface SubjectType {
  type?: number
  title: string
}

export interface FreeItem {
  id: number
  /** 0: for every subject */
  basic_type: number
  /** Milliseconds left to claim it; 0 or nothing: no limit. */
  max_time?: number
  image: string
  object_title: string
  receive_num: number
  receive_status: number
}

export interface FreeAnswer {
  info: { basic_type: number }
  types?: SubjectType[]
  lists?: FreeItem[]
}

/**
 * The free items for one exam subject. At first, that is the subject of the user or, if there is none, the first in the
 * list. The page can set another `subject`.
 */
export function useFreeItems(answer: Ref<FreeAnswer | undefined>) {
  const subject = ref<SubjectType>({ title: '护士资格' })
  const subjects = computed(() => answer.value?.types ?? [])
  const first = computed(
    () => subjects.value.find(({ type }) => type === answer.value?.info.basic_type) ?? subjects.value[0],
  )

  watch(
    () => first.value?.type,
    () => {
      if (first.value) subject.value = first.value
    },
  )

  const items = computed(() =>
    (answer.value?.lists ?? []).filter(({ basic_type }) => !basic_type || basic_type === subject.value.type),
  )

  return { subject, subjects, items }
}
