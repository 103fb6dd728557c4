import { computed, reactive, ref, watch } from 'vue'
import type { PagedList } from '@/modules/lists/usePagedList'
import type { Fields } from '@/request/core'
import { msg } from '@/runtime/feedback'
import { useChange } from './useChange'

interface Options {
  /** The endpoint that deletes rows of the list. The request names them in the field `ids`. */
  path: string
  /** Fields that the request to delete rows needs besides `ids`, the ids of these rows. */
  fields?: Fields
  removed?: (count: number) => void
}

/** Deletes rows of a list: a single one by a swipe, or several that the user has chosen. `BatchList` shows the list. */
export function useBatch<Row extends { id: number }>(
  list: PagedList<Row>,
  { path, fields, removed }: Options,
) {
  const change = useChange(
    request => {
      prompt.shown = false
      return list.reset({ keep: true, request })
    },
    () => list.lacks(...asked),
  )
  const isChoosing = ref(false)
  const chosen = ref<number[]>([])
  /** The rows whose deletion the user is asked to confirm. */
  let asked: Row[] = []
  const prompt = reactive({ shown: false, text: '' })

  // Rows that leave the list, for example after a search, are no longer chosen.
  watch(list.items, rows => {
    chosen.value = chosen.value.filter(id => rows.some(row => row.id === id))
  })

  function toggleChoosing() {
    isChoosing.value = !isChoosing.value
    chosen.value = []
  }

  const isChosen = ({ id }: Row) => chosen.value.includes(id)
  const isWhole = computed(() => !!chosen.value.length && chosen.value.length === list.items.value.length)

  function toggle(row: Row) {
    chosen.value = isChosen(row) ? chosen.value.filter(id => id !== row.id) : [...chosen.value, row.id]
  }

  function toggleAll() {
    chosen.value = isWhole.value ? [] : list.items.value.map(({ id }) => id)
  }

  function ask(rows: Row[], text: string) {
    asked = rows
    Object.assign(prompt, { shown: true, text })
  }

  const askForOne = (row: Row) => ask([row], '确认删除吗?')

  function askForChosen() {
    if (chosen.value.length) ask(list.items.value.filter(isChosen), '确定删除所选吗?')
    else msg('请选择')
  }

  async function remove() {
    const rows = asked
    const request = change(path, { ...fields, ids: rows.map(({ id }) => id) })
    list.shrink(request, rows.length)
    if (!(await request)) return
    prompt.shown = false
    for (const row of rows) list.drop(row)
    removed?.(rows.length)
    if (!isChoosing.value) return
    toggleChoosing()
    list.reset({ keep: !!list.items.value.length })
  }

  return reactive({
    isChoosing,
    chosen,
    isWhole,
    prompt,
    toggleChoosing,
    isChosen,
    toggle,
    toggleAll,
    askForOne,
    askForChosen,
    remove,
  })
}

export type Batch<Row extends { id: number }> = ReturnType<typeof useBatch<Row>>
