import { computed, reactive, ref, shallowRef } from 'vue'
import { useCampaign } from '@/modules/campaign/useCampaign'
import { uploadPicture } from '@/modules/pictures/uploadPicture'
import { apis } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { usePage } from '@/runtime/page'
import { backOr } from '@/runtime/stack'

interface ScoreField {
  name: string
  /** The score as the user typed it, empty at first. */
  score: string | number
}

/** A professional title that users take an exam for. `scores` has a field for each part of this exam. */
export interface ProfessionalTitle {
  title: string
  type: number | string
  scores: ScoreField[]
}

interface Options {
  path: string
  /** Returns further fields to send along with the scores. */
  extra?: () => Record<string, unknown>
  /** Returns whether the `extra` fields are complete. If one is missing, it also tells the user. */
  check?: () => boolean
  /**
   * The page that opens once the scores are published, if there is no page to go back to because the user came by a
   * link. By default, the form opens again for the next scores.
   */
  next?: string
}

/**
 * Publishes the exam scores of the user, or of a teacher's student, on the score wall, a list that all users see. A
 * picture serves as proof. `ScoreForm` shows the form.
 */
export function useScoreForm({ path, extra, check, next }: Options) {
  const page = usePage()
  const titles = ref<ProfessionalTitle[]>([])
  const title = ref<ProfessionalTitle>()
  /** The address of the uploaded screenshot that proves the scores. */
  const image = shallowRef('')
  const { busy: uploading, alone } = oneAtATime()
  const isPublished = ref(false)

  const campaign = useCampaign<{ lists?: ProfessionalTitle[] }>({
    load: request => request(apis.achievement_publish),
    apply({ lists = [] }) {
      // A reload doesn't replace the professional titles, because they also hold the scores that the user has typed.
      if (titles.value.length) return
      titles.value = lists.map(title => ({
        ...title,
        scores: title.scores.map(part => ({ ...part, score: part.score || '' })),
      }))
    },
  })

  const upload = ([file]: File[]) =>
    alone(async () => {
      const endLoading = page.showLoading('上传图片中...')
      const { url, refusal } = await uploadPicture(file!)
      endLoading()
      if (url) image.value = url
      else msg(refusal ?? '上传失败请重试！')
    })

  function whatIsMissing(): string | undefined {
    if (!title.value) return '请选择职称'
    const open = title.value.scores.find(({ score }) => score === '')
    if (open) return `请填写职称${open.name}分数`
    return image.value ? undefined : '请上传成绩截图'
  }

  async function submit() {
    if (form.busy || check?.() === false) return
    const missing = whatIsMissing()
    if (missing) return msg(missing)
    const { type, scores } = title.value!
    const endLoading = page.showLoading('提交中')
    isPublished.value = !!(await campaign.act(
      path,
      {
        type,
        scores: scores.map(part => ({ ...part, score: String(part.score) })),
        image: image.value,
        ...extra?.(),
      },
      { reloads: false },
    ))
    endLoading()
    if (isPublished.value) page.later(1500, () => backOr(next ?? page.url))
  }

  const form = reactive({
    campaign,
    titles,
    title,
    image,
    /** Whether the form is disabled: while it or the picture is being sent, and after a success. */
    busy: computed(() => campaign.busy || uploading.value || isPublished.value),
    upload,
    submit,
  })
  return form
}

export type ScoreFormState = ReturnType<typeof useScoreForm>
