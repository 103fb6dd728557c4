import { confirm } from '@/runtime/feedback'

/** Asks whether to hand in a set with unanswered questions. */
export const confirmHandIn = async () =>
  (await confirm({
    title: '提示',
    text: '已浏览题目中有未答题，是否提交？',
    cancelText: '否',
    confirmText: '是',
  })) === 'ok'
