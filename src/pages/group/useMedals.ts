import { ref } from 'vue'
import { $quiet, apis, recordOf } from '@/request/api'
import { usePage } from '@/runtime/page'
import type { GroupMedal } from './ownGroup'

/** Fields of a medal that must stay texts. Otherwise `recordOf` turns them into numbers if they look like numbers. */
export const medalTexts = ['icon', 'remark', 'un_desc', 'get_time']

/** The medals of the user's study group. Each is loaded again when it comes on screen, to show its newest state. */
export function useMedals() {
  const page = usePage()
  const all = ref<GroupMedal[]>([])
  const shown = ref(false)
  /** Index of the tapped medal. */
  const tapped = ref(0)

  async function renew(id: number) {
    const res = await $quiet<{ info?: GroupMedal }>(apis.groupMedalInfo, { id })
    const info = recordOf(res, medalTexts)?.info
    if (info) all.value = all.value.map(medal => (medal.id === id ? { ...medal, ...info } : medal))
  }

  function open(place: number) {
    tapped.value = place
    shown.value = true
    renew(all.value[place]!.id)
  }

  /** Called when a swipe has brought another medal on screen. */
  function swiped(place: number) {
    const { id } = all.value[place]!
    page.later(350, () => renew(id))
  }

  return { all, shown, tapped, open, swiped }
}

export type Medals = ReturnType<typeof useMedals>
