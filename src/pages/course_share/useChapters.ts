import { reactive, ref } from 'vue'
import { lessonTexts, type VideoChapter } from '@/modules/lessonVideos/videoCourse'
import type { PlanLesson } from '@/modules/plans/plans'
import { goHome } from '@/modules/session/user'
import { $http, $quiet, apis, type Http, recordOf, refused } from '@/request/api'
import { useReload } from '@/request/reload'
import { usePage } from '@/runtime/page'

export interface Chapter extends Pick<VideoChapter, 'id' | 'name'> {
  /** Whether the chapter can be opened. 0: not yet, 1: no longer, 2: yes, 3: once the user has shared the page. */
  status: number
  /** Whether the chapter's lessons are shown. The page sets this, `isLoading` and `children`, not the server. */
  open?: boolean
  isLoading?: boolean
  children?: PlanLesson[]
}

interface PlanCourse {
  id: number
  title: string
}

/** Loads the chapters of the current study plan, and opens and closes them. To be called in page components. */
export function useChapters() {
  const page = usePage()
  /** The exam for which the study plan prepares. 3: 初级护师, 4: 主管护师, any other number: 护士资格 */
  const type = ref<number>()
  const info = ref<PlanCourse>()
  const chapters = ref<Chapter[]>([])

  const load = useReload(
    async request => {
      const plan = recordOf(
        await request<{ info?: { course_id: number; type: number } }>(apis.activityIndex),
      )?.info
      if (!plan) return undefined
      const id = plan.course_id
      const res = await request<{ info?: PlanCourse; lists?: Chapter[] }>(apis.courseChapterVideo, { id })
      if (refused(res) && request !== $quiet && !info.value) page.later(1500, goHome)
      const course = recordOf(res, lessonTexts)
      return course?.info && { plan, info: { ...course.info, id }, lists: course.lists ?? [] }
    },
    answer => {
      type.value = answer.plan.type
      info.value = answer.info
      const known = new Map(chapters.value.map(chapter => [chapter.id, chapter]))
      chapters.value = answer.lists.map(chapter => {
        const { open, children } = known.get(chapter.id) ?? {}
        return Object.assign(known.get(chapter.id) ?? {}, chapter, { open, children: open && children })
      })
      page.setTitle(answer.info.title)
    },
    { once: true },
  )

  /** Closes an open chapter, or loads its lessons and opens it. If loading fails, the next tap tries again. */
  async function toggle(chapter: Chapter) {
    if (chapter.isLoading) return
    if (!chapter.open && !chapter.children) {
      chapter.isLoading = true
      const fields = { course_id: info.value!.id, chapter_id: chapter.id }
      const res = await $http<{ lists?: PlanLesson[] }>(apis.courseChapterVideoChild, fields)
      chapter.isLoading = false
      if (res?.code !== 1) return
      chapter.children = recordOf(res)?.lists ?? []
    }
    chapter.open = !chapter.open
  }

  async function renewStatus(request: Http, chapter: Chapter) {
    const res = await request<{ lists?: Chapter[] }>(apis.courseChapterVideo, { id: info.value!.id })
    const now = recordOf(res)?.lists?.find(({ id }) => id === chapter.id)
    chapter.status = now?.status ?? chapter.status
  }

  return reactive({ type, info, chapters, load, toggle, renewStatus })
}
