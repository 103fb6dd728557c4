import { reactive } from 'vue'
import type { TokenHeader } from '@/modules/pictures/uploadPicture'
import { usePictures } from '@/modules/pictures/usePictures'
import { $http, apis } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import type { IdsOf, QuestionItem } from './questions'

interface Options {
  /** The header that carries the user's token when pictures are uploaded. Without it, the form takes no pictures. */
  pictures?: TokenHeader
  /** Keeps the text in the form after a report was sent. */
  keepText?: boolean
  /** The kinds of errors that the user can choose from. */
  kinds?: string[]
  /** Opens the form for the report at once, without showing the question's knowledge point first. */
  atOnce?: boolean
}

/**
 * "纠错": lets the user report an error in a question. `ids` returns `course_id` and `exam_id`. `ErrorReportSheet` shows
 * the form.
 */
export function useErrorReport(ids: IdsOf, { pictures: header, keepText, kinds, atOnce }: Options = {}) {
  let question: QuestionItem
  const pictures = header && usePictures({ header })
  const { busy: sending, alone } = oneAtATime()

  /**
   * Lets the user report an error in a question. If the question has a knowledge point, that is usually shown before
   * the form, as it may clear up the user's doubt.
   */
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
