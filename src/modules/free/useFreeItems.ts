import { computed, type Ref, ref, watch } from 'vue'

export interface SubjectType {
  type?: number
  title: string
}

export interface FreeItem {
  id: number
  /** The exam subject that the item belongs to. 0: the item is for every subject. */
  basic_type: number
  /** How many milliseconds the user has left to claim the item. 0 or missing: there is no time limit. */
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
 * The free items for one exam subject. At first, that is the user's own subject or, if the user has none, the first
 * subject in the list. The page can change it by setting `subject`.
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
