import { computed, reactive, shallowRef } from 'vue'
import { $http, $quiet } from '@/request/api'
import { oneAtATime } from '@/runtime/oneAtATime'
import { briefly } from '@/utils/clock'
import { followAll, toggleFollow } from './follow'
import { askSuggestions, asSuggestion, type Person } from './people'

/**
 * People whom the user may know; `PeopleStrip` shows them. `onFollow` is called after the user has followed or
 * unfollowed any of them.
 */
export function useSuggestions(onFollow = () => {}) {
  /** The suggested people. Undefined until they are loaded. */
  const people = shallowRef<Person[]>()
  const allFollowed = computed(() => !!people.value?.every(person => asSuggestion(person).grey))
  const { busy, alone } = oneAtATime()
  let loading: Promise<void> | undefined

  async function ask(request = $http) {
    people.value = (await askSuggestions(request)) ?? people.value
  }

  /** Loads the suggestions in the background. The old ones stay until the new ones come. */
  function load() {
    loading ??= ask($quiet).finally(() => {
      loading = undefined
    })
    return loading
  }

  /** Loads the suggested people if they're missing, so that a sheet can list them. Resolves to false if that failed. */
  async function need() {
    if (loading) await briefly(loading)
    if (!people.value) await ask()
    return !!people.value
  }

  async function follow(person: Person) {
    if (await toggleFollow(person.id, !!asSuggestion(person).grey)) onFollow()
  }

  async function followEverybody() {
    const others = people.value?.filter(person => !asSuggestion(person).grey) ?? []
    if (await alone(() => followAll(others.map(({ id }) => id)))) onFollow()
  }

  return reactive({ people, allFollowed, busy, load, need, follow, followEverybody })
}

export type Suggestions = ReturnType<typeof useSuggestions>
