/*
 * Mounts small throwaway pages around the error report and notes services, then drives them as a
 * user would. `openPage` gets canned server answers keyed by request path, and hands back helpers
 * that tap, type and read toasts. The tests then compare the requests recorded by `sent` with what
 * is on screen. The steps within a test build on each other, so their order matters.
 */
import { expect, test } from 'vitest'
import { defineComponent, h } from 'vue'
import { openPage, type PageOptions } from '../../../tests/openPage'
import ErrorReportSheet from './ErrorReportSheet.vue'
import NoteSheets from './NoteSheets.vue'
import NotesList from './NotesList.vue'
import type { QuestionItem } from './records'
import { useErrorReport } from './useErrorReport'
import { useNotes } from './useNotes'

/** A page that offers what is tested. */
const openWith = (setup: () => () => unknown, answers: PageOptions['answers']) =>
  openPage('/pages/test/test', {
    answers,
    pages: { './pages/test/test.vue': async () => ({ default: defineComponent({ setup }) }) },
  })

/**
 * Without a `knowledge_point`, the report form opens directly. The second test adds one to get the
 * step before it.
 */
const question = { id: 7 } as QuestionItem

const openReport = (about: QuestionItem, answers: PageOptions['answers'] = {}) =>
  openWith(() => {
    const report = useErrorReport(({ id }) => ({ course_id: 101, exam_id: id }), {
      pictures: 'authorization',
    })
    return () => [
      h('button', { onClick: () => report.showErrorModal(about) }, '纠错'),
      h(ErrorReportSheet, { report }),
    ]
  }, answers)

test('an error report asks for what is missing, keeps good pictures, and is sent once', async () => {
  // The second upload gets an answer without a `url` and must be dropped. Of five picks, /p1, /p3,
  // /p4 and /p5 remain, and at these four the file input disappears. Deleting the first picture
  // brings it back and leaves the three that are sent.
  let uploads = 0
  // Holds back the server's reply, so that the second tap on "提交" falls while the first report is
  // still under way.
  let finish = (_: unknown) => {}
  const { pick, tap, type, toast, sent, settle, find } = await openReport(question, {
    'base/upload': () => (++uploads === 2 ? { code: 0 } : { url: `/p${uploads}` }),
    'talk/exam_rectify': () => new Promise(resolve => (finish = resolve)),
  })
  await tap('纠错')
  await tap('提交')
  expect(toast()).toBe('请填写完善错误答案和内容')
  await type('textarea', ' 选项 B 与解析不符 ')
  await tap('提交')
  expect(toast()).toBe('请选择错误类型')
  await tap('选项')

  await pick()
  await pick()
  expect(toast()).toBe('上传失败请重试！')
  for (let i = 0; i < 3; i++) await pick()
  expect(sent('base/upload')[0]!.headers.authorization).toBe('sample-user')
  expect(find('input[type=file]')).toBeUndefined()
  await tap('[aria-label=删除图片]')
  expect(find('input[type=file]')).toBeDefined()

  // The two refused attempts above must not have reached the server.
  expect(sent('talk/exam_rectify')).toHaveLength(0)
  await tap('提交')
  await tap('提交')
  finish(null)
  await settle()
  // A single entry proves that the second tap sent nothing. The spaces typed around the content
  // are gone.
  expect(sent('talk/exam_rectify').map(({ fields }) => fields)).toEqual([
    { course_id: 101, exam_id: 7, label: '选项', content: '选项 B 与解析不符', images: '/p3,/p4,/p5' },
  ])
  expect(toast()).toBe('提交成功！')
})

test('the knowledge point is offered before the error report', async () => {
  const { tap, find } = await openReport({ ...question, knowledge_point: '心肌梗死' })
  await tap('纠错')
  expect(find('心肌梗死')).toBeDefined()
  expect(find('textarea')).toBeUndefined()
  await tap('仍要纠错')
  expect(find('textarea')).toBeDefined()
})

/**
 * A note by another member. Spreading `own` over it makes it the user's, which decides whether it
 * can be deleted.
 */
const note = (id: number, more = {}) => ({
  id,
  object_id: 7,
  member_id: 5,
  nickname: '阿敏',
  avatar: '',
  content: `笔记${id}`,
  like_num: 0,
  like_status: 0,
  reply_num: 0,
  replies: [],
  ...more,
})

test('notes are liked, answered and deleted in place', async () => {
  // The status that each tap on the like button gets back, in order: 1 raises the count from 4 to
  // 5, then 0 lowers it to 4 again.
  const likes = [1, 0, 1]
  const own = { member_id: 10001 }
  const { text, tap, type, toast, dialog, sent, find, settle } = await openWith(
    () => {
      const notes = useNotes(() => ({ course_id: 101, chapter_id: 3, exam_id: 7 }), { replyType: 3 })
      return () => [h(NotesList, { notes }), h(NoteSheets, { notes })]
    },
    {
      'talk/exam_comment': {
        total: 3,
        total_page: 1,
        lists: [
          note(1, { content: '一'.repeat(100), like_num: 4 }),
          note(2, { ...own, content: '二'.repeat(101), unit_school: '省中医院' }),
          note(3, { reply_num: 1, replies: [{ id: 31, ...own, nickname: '我', content: '旧回复' }] }),
        ],
      },
      'talk/like_action': () => ({ status: likes.shift() }),
      'talk/reply_action': { id: 32 },
    },
  )
  expect(sent('talk/exam_comment')[0]!.fields).toMatchObject({ exam_id: '7', page: '1', limit: '10' })
  // Only the note of 101 characters is folded; the one of exactly 100 is shown whole.
  expect(text().match(/点击展开/g)).toHaveLength(1)
  expect(text()).toContain('暂无')

  // Each answer counts by its own state.
  await tap('4')
  await tap('5')
  expect(find('4')).toBeDefined()

  await tap('评论')
  await tap('发送')
  expect(toast()).toBe('请填写内容')
  await type('textarea', '说得对')
  await tap('发送')
  expect(toast()).toBe('评论提交成功！')
  expect(sent('talk/reply_action')[0]!.fields).toMatchObject({ content: '说得对', type: 3 })
  // The server's answer holds nothing but the id 32, so the name and text of the new reply are
  // filled in on the device.
  expect(text()).toContain('小林同学：说得对')

  await tap('旧回复')
  await tap('删除')
  expect(dialog()?.text).toBe('确定删除该回复吗？')
  dialog()!.answer('ok')
  await settle()
  expect(sent('talk/reply_del')[0]!.fields).toEqual({ id: 31, type: 1 })
  expect(text()).not.toContain('旧回复')

  // The first delete button belongs to note 2, as note 1 is someone else's.
  await tap('[aria-label=删除]')
  dialog()!.answer('ok')
  await settle()
  expect(sent('talk/comment_del')[0]!.fields.id).toBe(2)
  expect(text()).not.toContain('二二')
})
