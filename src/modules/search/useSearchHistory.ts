import { reactive } from 'vue'
import { storage } from '@/runtime/storage'

/** The texts searched on this device, in the order of their first search. `SearchHistory` shows them. */
export function useSearchHistory(key: string) {
  function keep(texts: string[]) {
    history.texts = texts
    storage.set(key, texts)
  }

  const history = reactive({
    texts: storage.get<string[]>(key) ?? [],
    /** Each text can be removed. */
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
