import { expect, test } from 'vitest'
import { openPage, type SentRequest } from '../../../tests/openPage'

const note = {
  id: 7,
  avatar: '',
  nickname: '小雨点',
  content: '先吸氧',
  like_status: 2,
  like_num: 3,
  replies: [],
}

/** The open sheet, whose actions are answered by hand. */
async function openSheet() {
  await import('@/pages/test/samples/Notes.vue')
  const waiting: ((answer: unknown) => void)[] = []
  const action = () => new Promise(resolve => waiting.push(resolve))
  const page = await openPage('/pages/test/test?part=Notes', {
    answers: {
      'talk/comment': { lists: [structuredClone(note)], total: 1, total_page: 1 },
      'talk/like_action': action,
      'talk/reply_action': action,
    },
  })
  await page.tap('查看笔记')
  return {
    ...page,
    fieldsOf: (path: string) => page.sent(path).map(({ fields }: SentRequest) => fields),
    async answer(answer: unknown) {
      waiting.shift()!(answer)
      await page.settle()
    },
  }
}

const refusal = { code: 0, msg: '操作太快' }

test('a like counts once it is accepted, and a refused one can be tried again', async () => {
  const { tap, answer, text, fieldsOf } = await openSheet()
  await tap('3')
  await tap('3')
  expect(fieldsOf('talk/like_action')).toEqual([{ id: 7, type: 1 }])
  await answer(refusal)
  expect(text()).toContain('评论 3')
  await tap('3')
  await answer(null)
  expect(text()).toContain('评论 2')
  await tap('2')
  await answer('offline')
  await tap('2')
  await answer(null)
  expect(text()).toContain('评论 3')
})

test('one reply at a time; a refused one keeps its text', async () => {
  const { tap, type, answer, text, toast, find, fieldsOf } = await openSheet()
  const field = () => find('textarea') as HTMLTextAreaElement
  await tap('评论')
  expect(field().placeholder).toBe('评论@小雨点')
  await tap('提交')
  expect(toast()).toBe('请输入评论')
  await type('textarea', ' 谢谢 <b>你</b> ')
  await tap('提交')
  await tap('.send')
  expect(fieldsOf('talk/reply_action')).toEqual([{ id: 7, content: '谢谢 <b>你</b>', type: 3 }])
  await answer(refusal)
  expect(field().value).toContain('谢谢')
  await tap('提交')
  await answer(null)
  expect(toast()).toBe('评论提交成功')
  expect(text()).toContain('小林同学：谢谢 <b>你</b>')
  expect(field().value).toBe('')
  expect(fieldsOf('talk/reply_action')).toHaveLength(2)
})
