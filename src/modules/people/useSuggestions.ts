import { computed, reactive, shallowRef } from 'vue'
import { quietly } from '@/request/quiet'
import { oneAtATime } from '@/runtime/oneAtATime'
import { followAll, toggleFollow } from './follow'
import { askSuggestions, asSuggestion, type Person } from './people'

/** People whom the user may know; `PeopleStrip` shows them. `onFollow` runs after each follow and unfollow there. */
export function useSuggestions(onFollow = () => {}) {
  /** Undefined until they are loaded. */
  const people = shallowRef<Person[]>()
  const allFollowed = computed(() => !!people.value?.every(person => asSuggestion(person).grey))
  const { busy, alone } = oneAtATime()
  let loading: Promise<void> | undefined

  /** The old ones stay until the new ones are here. */
  function load() {
    loading ??= quietly(askSuggestions).then(loaded => {
      people.value = loaded ?? people.value
      loading = undefined
    })
    return loading
  }

  async function follow({ id }: Person) {
    if (await toggleFollow(id)) onFollow()
  }

  async function followEverybody() {
    const others = people.value?.filter(person => !asSuggestion(person).grey) ?? []
    if (await alone(() => followAll(others.map(({ id }) => id)))) onFollow()
  }

  return reactive({ people, allFollowed, busy, load, follow, followEverybody })
}

export type Suggestions = ReturnType<typeof useSuggestions>
