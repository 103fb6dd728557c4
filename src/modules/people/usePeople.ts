import { computed, reactive, shallowRef } from 'vue'
import { quietly } from '@/request/quiet'
import { oneAtATime } from '@/runtime/oneAtATime'
import { followAll, toggleFollow } from './follow'
import { askSuggestions, asSuggestion, type Person } from './people'

/** People whom the user may know, for `PeopleStrip`. `onFollow` hears of each follow there, and of each end of one. */
export function usePeople(onFollow = () => {}) {
  /** Nothing until they are here. */
  const cards = shallowRef<Person[]>()
  const allFollowed = computed(() => !!cards.value?.every(person => asSuggestion(person).grey))
  const { busy, alone } = oneAtATime()
  let loading: Promise<void> | undefined

  /** Asks for them, once at a time; the old ones stay until the new ones are here. */
  function load() {
    loading ??= quietly(askSuggestions).then(people => {
      cards.value = people ?? cards.value
      loading = undefined
    })
    return loading
  }

  async function follow({ id }: Person) {
    if (await toggleFollow(id)) onFollow()
  }

  async function followEverybody() {
    const others = cards.value?.filter(person => !asSuggestion(person).grey) ?? []
    if (await alone(() => followAll(others.map(({ id }) => id)))) onFollow()
  }

  return reactive({ cards, allFollowed, busy, load, follow, followEverybody })
}

export type People = ReturnType<typeof usePeople>
