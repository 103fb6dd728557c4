import { reactive } from 'vue'
import { leftover } from '@/request/leftovers'
import { isText, listOf } from '@/utils/shapes'

/** The texts searched on this device, in the order of their first search. `SearchHistory` shows them. */
export function useSearchHistory(key: string) {
  const kept = leftover(key, listOf(isText))

  function keep(texts: string[]) {
    history.texts = texts
    kept.store(texts)
  }

  const history = reactive({
    texts: kept.read() ?? [],
    /** true while each text has a button that removes it from the history. */
    deleting: false,
    add(text: string) {
      if (!history.texts.includes(text)) keep([...history.texts, text])
    },
    remove: (text: string) => keep(history.texts.filter(other => other !== text)),
    clear() {
      history.deleting = false
      keep([])
    },
  })
  return history
}

export type SearchHistory = ReturnType<typeof useSearchHistory>
