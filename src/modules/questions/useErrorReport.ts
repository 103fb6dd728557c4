import { reactive } from 'vue'
import type { TokenHeader } from '@/modules/pictures/uploadPicture'
import { usePictures } from '@/modules/pictures/usePictures'
import { $http, apis } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import type { IdsOf, QuestionItem } from './questions'

interface Options {
  /** The form takes pictures; the header that carries the user's token. */
  pictures?: TokenHeader
  /** The text stays for the next report. */
  keepText?: boolean
  /** What may be wrong. */
  kinds?: string[]
  /** The form comes at once, without the question's knowledge point before it. */
  atOnce?: boolean
}

/** "纠错" of a page; `ids` gives `course_id` and `exam_id`. `ErrorReportSheet` shows it. */
export function useErrorReport(ids: IdsOf, { pictures: header, keepText, kinds, atOnce }: Options = {}) {
  let question: QuestionItem
  const pictures = header && usePictures({ header })
  const { busy: sending, alone } = oneAtATime()

  /** First offers the question's knowledge point, which may answer the doubt. */
  function open(about: QuestionItem) {
    question = about
    report.point = (!atOnce && about.knowledge_point) || ''
    if (report.point) report.pointShown = true
    else report.formShown = true
  }

  function openForm() {
    report.pointShown = false
    report.formShown = true
  }

  async function submit() {
    if (sending.value || pictures?.busy) return
    if (!report.text) return msg('请填写完善错误答案和内容')
    if (!report.label) return msg('请选择错误类型')
    const { course_id, exam_id } = ids(question)
    const fields = {
      course_id,
      exam_id,
      label: report.label,
      content: report.text,
      ...(pictures && { images: pictures.urls }),
    }
    const res = await alone(() =>
      $http(apis.talkErrorCorrection, fields, { type: 'post', showLoading: true }),
    )
    if (res?.code !== 1) return
    msg('提交成功！')
    report.formShown = false
    if (!keepText) report.text = ''
    pictures?.clear()
  }

  const report = reactive({
    kinds:
      kinds ??
      (header ? ['题干', '选项', '答案', '解析', '其他'] : ['答案错误', '题干不全', '错别字', '题目超纲']),
    label: '',
    text: '',
    pictures,
    point: '',
    pointShown: false,
    formShown: false,
    sending,
    open,
    openForm,
    submit,
  })
  return report
}

export type ErrorReport = ReturnType<typeof useErrorReport>
