import { reactive, ref } from 'vue'
import { rememberRoute } from '@/modules/session/user'
import { recordWithInfo } from '@/request/api'
import { asOfNow, useReload } from '@/request/reload'
import { onLoad, usePage } from '@/runtime/page'
import type { PlanLesson } from './plans'
import { type PlanOptions, usePlanLessons } from './usePlanLessons'

interface PlanInfo {
  course_id: number
  type: number
  /**
   * Which lessons the user may open on the page `course_share_3`. 0: only those of the first day, else those of all
   * days. The page `course_share_2` ignores this: there, the later days are always locked.
   */
  status?: number
  /** The address of the picture with the teacher's QR code. */
  wx_code?: string
}

interface PlanDay {
  id: number
  name: string
  children?: PlanLesson[]
}

interface Options extends Pick<PlanOptions, 'handIn'> {
  path: string
  /** Whether the lessons of the second and all later days are open to the user. By default, they are locked. */
  areLaterOpen?: (info?: PlanInfo) => boolean
  /** Called when the user taps a lesson of a locked day. */
  onLocked: () => void
}

/**
 * The study plan that a teacher shares by a link. The link's parameter `tid` is the teacher's id. `LessonPoster` shows
 * the plan. Only page components can call this function, because it uses `onLoad`.
 */
export function useTeacherPlan({ path, handIn, areLaterOpen, onLocked }: Options) {
  const { tid = 0 } = usePage().query
  const info = ref<PlanInfo>()
  const days = ref<PlanDay[]>([])

  onLoad(rememberRoute)
  const load = useReload(
    async request =>
      recordWithInfo(await request<{ info?: PlanInfo; lists?: PlanDay[] }>(path, { tid }), 'wx_code'),
    answer => {
      info.value = answer.info
      days.value = answer.lists ?? []
    },
    { once: true },
  )

  const { open: openLesson, quiz } = usePlanLessons({ courseId: () => info.value!.course_id, handIn })

  const isLocked = (day: number) => day > 0 && !areLaterOpen?.(info.value)

  async function open(lesson: PlanLesson, day: number) {
    const plan = await asOfNow(
      load,
      () => info.value,
      () => !!areLaterOpen && isLocked(day),
    )
    if (!plan) return
    if (isLocked(day)) onLocked()
    else openLesson(lesson)
  }

  return reactive({ tid, info, days, load, quiz, isLocked, open })
}

export type TeacherPlan = ReturnType<typeof useTeacherPlan>
