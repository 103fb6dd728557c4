/*
 * Opens a question's details page against mocked server answers and plays through its sheet of
 * notes. `openQuestion` sets up the page. `openSheet` builds on it with a list of two notes and
 * holds back the answers to likes and replies, so that a test can tap again while a request is
 * still on its way. The tests compare the fields that were sent with the text that the user sees.
 */
import { expect, test } from 'vitest'
import { held } from '../../../tests/held'
import { openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'

/**
 * A `like_status` above 0 means that the user already likes the note. The first accepted tap
 * therefore takes the like back, from 3 to 2, and the next accepted one restores it, from 2 to 3.
 */
const note = {
  id: 7,
  avatar: '',
  nickname: '小雨点',
  content: '先吸氧',
  like_status: 2,
  like_num: 3,
  replies: [],
}

const openQuestion = (info: object, answers: PageOptions['answers']) =>
  openPage('/pages/answerQuestion/details?id=1&type=1', {
    answers: { 'doubt/info': { info: { id: 11, name: '题干', type: 1, answer: 'A', ...info } }, ...answers },
  })

/** Opens the sheet with the notes. Requests that send a like or reply wait until the test calls `answer`. */
async function openSheet() {
  const action = held()
  const page = await openQuestion(
    {},
    {
      'talk/comment': {
        lists: [{ ...note, id: 6, like_num: 9 }, structuredClone(note)],
        total: 2,
        total_page: 1,
      },
      'talk/like_action': action.answer,
      'talk/reply_action': action.answer,
    },
  )
  await page.tap('.notes')
  return {
    ...page,
    fieldsOf: (path: string) => page.sent(path).map(({ fields }: SentRequest) => fields),
    async answer(answer: unknown) {
      action.next(answer)
      await page.settle()
    },
  }
}

/**
 * A refusal has code 0. Where a test answers `null` instead, the request counts as accepted,
 * though it brings no data.
 */
const refusal = { code: 0, msg: '操作太快' }

test('a like is counted only after the server has accepted it, and a refused like can be tried again', async () => {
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

test('a second tap doesn’t send a reply twice, and the text of a refused reply stays in the field', async () => {
  const { tap, type, answer, text, toast, find, fieldsOf } = await openSheet()
  const field = () => find('textarea') as HTMLTextAreaElement
  await tap('评论')
  expect(field().placeholder).toBe('评论@小雨点')
  await tap('提交')
  expect(toast()).toBe('请输入评论')
  await type('textarea', ' 谢谢 <b>你</b> ')
  await tap('提交')
  await tap('.send')
  // One request for two taps. The spaces around the text are gone, while the tags in it are sent
  // as typed.
  expect(fieldsOf('talk/reply_action')).toEqual([{ id: 7, content: '谢谢 <b>你</b>', type: 3 }])
  await answer(refusal)
  expect(field().value).toContain('谢谢')
  await tap('提交')
  await answer(null)
  expect(toast()).toBe('评论提交成功')
  // The mocked list has no replies, so this one is shown because the sheet adds it itself.
  expect(text()).toContain('小林同学：谢谢 <b>你</b>')
  expect(field().value).toBe('')
  expect(fieldsOf('talk/reply_action')).toHaveLength(2)
})

test('notes load page by page, and after a network failure the sheet doesn’t say "暂无笔记"', async () => {
  let isOnline = false
  const { root, tap, find, text, dialog, settle, sent } = await openQuestion(
    { course_id: 101 },
    {
      'talk/comment': ({ fields: { page } }: SentRequest) =>
        isOnline
          ? {
              lists: [{ ...note, id: page, content: `第${page}页`, like_num: '3' }],
              total: '2',
              total_page: '2',
            }
          : 'offline',
    },
  )
  await tap('.notes')
  dialog()!.answer('ok')
  expect(find('暂无笔记~')).toBeUndefined()
  isOnline = true
  await tap('.notes')
  expect(find('考友笔记(2)')).toBeDefined()
  // The mocked `total_page` is the string '2'. Page 1 is below it, so the event makes the list ask
  // for page 2, which is the last.
  root.querySelector('div.notes')!.dispatchEvent(new Event('scroll'))
  await settle()
  expect(text()).toMatch(/第1页.*第2页/)
  const ids = { course_id: '101', exam_id: '11', limit: '10' }
  // Page 1 is requested twice, because the first request failed and the second tap on `.notes`
  // repeats it.
  expect(sent('talk/comment').map(({ fields }) => fields)).toEqual([
    { ...ids, page: '1' },
    { ...ids, page: '1' },
    { ...ids, page: '2' },
  ])
})
