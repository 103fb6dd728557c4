import { confirm } from '@/runtime/feedback'

/** Asks whether a set is handed in with open questions. */
export const mayStayOpen = async () =>
  (await confirm({
    title: '提示',
    text: '已浏览题目中有未答题，是否提交？',
    cancelText: '否',
    confirmText: '是',
  })) === 'ok'
