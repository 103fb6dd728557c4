import { reactive } from 'vue'
import { $along, $http, apis, recordOf } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { useReload } from '@/request/reload'
import { oneAtATime } from '@/runtime/oneAtATime'

/**
 * A treasure chest that the user earns by practising several days in a row. `status` is 1 if the chest can be opened, 2
 * if it has been opened. Otherwise it isn't earned yet.
 */
export interface ChestTask {
  id: number
  icon: string
  name: string
  /** How many days in a row the user has to practise to earn this treasure chest. */
  value: number
  status: number
}

interface BoxLevel {
  box?: { left_num: number; right_num: number; box_icon: string; continua_num: number }
  level?: { icon: string; percentage: number }
  tasks?: ChestTask[]
}

/**
 * The user's way to the next level. `status` is 0 if there is no further level, and 2 if the user has enough right
 * answers: a treasure chest can then be opened, which brings the next level. Otherwise the user needs more
 * right answers.
 */
interface LevelInfo {
  status: number
  icon: string
  done_num: number
  correct_rate: number
  need_num: number
  correct_num: number
  next_num: number
  next_level: string
  next_icon: string
}

export const partOf = (reached: number, target: number) =>
  target > 0 ? Math.min(100, Math.max(0, (100 * reached) / target)) : 0

/** The treasure chests that users earn by practising several days in a row, and by reaching a new level. */
export function useRewards() {
  const boxes = useReload(
    async request => recordOf(await request<BoxLevel>(apis.every_box_level)),
    ({ box, level, tasks }) => {
      rewards.streak = box
      rewards.level = level
      rewards.tasks = (tasks ?? []).map(task => ({ ...task, value: Number(task.value) }))
    },
    { once: true },
  )
  const levels = useReload(
    async request => recordOf(await request<{ info?: LevelInfo }>(apis.every_level), 'next_level')?.info,
    info => {
      rewards.levelTask = info
    },
    { once: true },
  )
  // `useReload` sends its first request when a page opens. But this code runs only when the rewards appear on a page
  // that is already open, so the first requests have to be sent here.
  boxes.renew()
  levels.renew()

  const certain = makeCertain<[isClaimed: () => boolean]>(
    () => Promise.all([boxes.renew(), levels.renew()]),
    isClaimed => isClaimed(),
  )

  const { busy: claiming, alone } = oneAtATime()

  /**
   * Opens a chest on the server. Returns the points in the chest, or `undefined` if the server refused or its answer
   * was lost.
   */
  async function claim(path: string, isClaimed: () => boolean, fields = {}): Promise<number | undefined> {
    boxes.touch()
    const res = await certain($http<{ score: number }>(path, fields, { type: 'post' }), isClaimed)
    return res?.code === 1 ? (recordOf(res)?.score ?? 0) : undefined
  }

  function showChest(award?: number) {
    rewards.award = award
    rewards.refused = false
    rewards.chestShown = true
  }

  const openChest = ({ id }: ChestTask) =>
    alone(async () => {
      // The list of chests may have been loaded again since the tap, and then holds new objects. So the tapped chest is
      // looked up by its id.
      const taskNow = () => rewards.tasks.find(task => task.id === id)
      const score = await claim(apis.everyBoxAction, () => taskNow()?.status === 2, { id })
      if (score === undefined) return
      const task = taskNow()
      if (task) task.status = 2
      rewards.tasksShown = false
      showChest(score)
    })

  const openLevelChest = () =>
    alone(async () => {
      const score = await claim(apis.everyLevelAction, () => rewards.levelTask?.status !== 2)
      if (score === undefined) {
        // If the chest is still unopened (`status` 2), the attempt has failed, and `refused` lets a tap beside the
        // chest close the popup. Otherwise, this request or an earlier one has opened the chest, but the server's
        // answer was lost.
        if (rewards.levelTask?.status === 2) rewards.refused = true
        else rewards.chestShown = false
        return
      }
      showChest(score)
      rewards.levelTask = undefined
      levels.renew($along)
      boxes.renew($along)
    })

  async function openLevel() {
    if (!rewards.levelTask) {
      rewards.levelShown = true
      const hasCome = await levels.reload()
      // If the user has closed the popup while the level was loading, nothing more opens.
      if (!rewards.levelShown) return
      rewards.levelShown = false
      if (!hasCome) return
    }
    if (rewards.levelTask?.status === 2) showChest()
    else rewards.levelShown = true
  }

  function hideChest() {
    rewards.chestShown = false
    levels.renew($along)
  }

  const rewards = reactive({
    streak: undefined as BoxLevel['box'],
    level: undefined as BoxLevel['level'],
    tasks: [] as ChestTask[],
    levelTask: undefined as LevelInfo | undefined,
    tasksShown: false,
    levelShown: false,
    chestShown: false,
    /** The points that were in the chest. Undefined while the chest is still closed. */
    award: undefined as number | undefined,
    /** Whether the last attempt to open the chest has failed. A tap beside the chest then closes the popup. */
    refused: false,
    claiming,
    openChest,
    openLevelChest,
    openLevel,
    hideChest,
  })
  return rewards
}

export type Rewards = ReturnType<typeof useRewards>
