import { reactive } from 'vue'
import { $along, $http, apis, recordOf } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { useReload } from '@/request/reload'
import { oneAtATime } from '@/runtime/oneAtATime'

/** A chest for practising several days in a row. `status` 1: can be claimed, 2: claimed, otherwise: not earned yet. */
export interface ChestTask {
  id: number
  icon: string
  name: string
  /** The number of days. */
  value: number
  status: number
}

interface BoxLevel {
  box?: { left_num: number; right_num: number; box_icon: string; continua_num: number }
  level?: { icon: string; percentage: number }
  tasks?: ChestTask[]
}

/**
 * `status` 0: there is no further level, 2: the chest of the next level can be opened, otherwise: still on the way
 * there.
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

/** How much of a target is reached, in percent. */
export const partOf = (reached: number, target: number) =>
  target > 0 ? Math.min(100, Math.max(0, (100 * reached) / target)) : 0

/** The chests that daily practice earns: for days in a row, and for each new level. */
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
  // `useReload` loads when the page opens. The rewards are shown only after that, so their first requests are sent
  // here.
  boxes.renew()
  levels.renew()

  const certain = makeCertain<[isClaimed: () => boolean]>(
    () => Promise.all([boxes.renew(), levels.renew()]),
    isClaimed => isClaimed(),
  )

  const { busy: claiming, alone } = oneAtATime()

  /** Gives the points in the chest; undefined if it couldn't be opened. */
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
      // The list may have loaded again since the tap, so the task is looked up anew.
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
        // If the chest is still there, the server has refused to open it. Otherwise it was opened before.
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
      // The user may have closed the popup meanwhile.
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
    /** The points from the chest; undefined while it is closed. */
    award: undefined as number | undefined,
    /** The server has refused to open the chest. */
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
