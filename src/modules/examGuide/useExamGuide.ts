import { shallowRef } from 'vue'
import { apis, recordOf } from '@/request/api'
import { useReload } from '@/request/reload'

export interface EducationOption {
  name: string
  /** How many years people with this education must have worked before they may take the exam. */
  year: number
}

/** What users should know about each stage of the exam, from the registration to the scores. The texts aren't HTML. */
interface ExamProcessInfo {
  apply_time: string
  apply_way: string
  apply_condition: string
  site_time: string
  site_material: string
  site_problem: string
  print_time: string
  print_way: string
  exam_begin_time: string
  exam_end_time: string
  exam_content: string
  exam_way: string
  exam_change: string
  inquiry_start_time: string
  inquiry_finish_time: string
  inquiry_way: string
  inquiry_name: string
  inquiry_url: string
  /** The name of the exam that the user prepares for. */
  basic_name: string
  lists: EducationOption[]
}

/** Loads what the server says about the stages of the exam. */
export function useExamGuide() {
  const info = shallowRef<ExamProcessInfo>()
  const load = useReload(
    async request => {
      const res = await request<{ info?: ExamProcessInfo | null }>(apis.messageProcess)
      const guide = recordOf(res)?.info
      return guide ? { ...guide, lists: guide.lists ?? [] } : undefined
    },
    answer => {
      info.value = answer
    },
    { once: true },
  )
  return { info, load }
}
