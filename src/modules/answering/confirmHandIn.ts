import { confirm } from '@/runtime/feedback'

/** Asks the user whether to hand in the answers though some questions are unanswered. */
export const confirmHandIn = async () =>
  (await confirm({
    title: '提示',
    text: '已浏览题目中有未答题，是否提交？',
    cancelText: '否',
    confirmText: '是',
  })) === 'ok'
