/*
 * Runs `useNotes` together with `NotesSheet` on a small page of its own, with mocked server
 * answers. `openNotes` builds that page, and `note` makes the notes that the server lists. The
 * tests tap, type and confirm as a user would, then check the text on the page and the requests
 * sent. Several of them let an answer get lost, come late or never come, because the list must
 * then still agree with what the server has stored. The signed-in user has the id 10001, which
 * decides whose notes can be deleted.
 */
import { expect, test } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { emptyPages, openPage, type PageOptions } from '../../../tests/openPage'
import NotesSheet from './NotesSheet.vue'
import { useNotes } from './useNotes'

/** A page with the notes of a question. The button "关闭" closes them, "打开" opens and reloads them. */
const openNotes = (answers: PageOptions['answers'], options?: Parameters<typeof useNotes>[1]) => {
  // `useNotes` registers watchers, so it is called inside `setup`: Vue then stops them together
  // with the component.
  const setup = () => {
    const shown = ref(true)
    const notes = useNotes(() => ({ course_id: 101, chapter_id: 3, exam_id: 7 }), {
      replyType: 3,
      ...options,
    })
    return () => [
      h('button', { onClick: () => (shown.value = false) }, '关闭'),
      h('button', { onClick: () => (shown.value = true) }, '打开'),
      h(NotesSheet, { notes, show: shown.value }),
    ]
  }
  // The component takes the place of the page at this path, so the notes run inside a real page of
  // the app with nothing else on it.
  return openPage('/pages/test/test', {
    answers,
    pages: { ...emptyPages, './pages/test/test.vue': async () => ({ default: defineComponent({ setup }) }) },
  })
}

/**
 * By default a note belongs to user 5, who isn't the signed-in user. Tests that delete a note pass
 * the `member_id` 10001 in `more`.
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

test('the list shows likes, replies and deletions at once, without being loaded again', async () => {
  const likes = [1, 0, 1]
  // Answers to the deletions of notes, in order: the first is refused, the second succeeds. A
  // cancelled dialog sends no request and so uses up none of them.
  const deletions = [{ code: 0, msg: '稍后再试' }, null]
  // The id is a string here, as is the `like_num` '4' below. Both must still work as numbers: the
  // note has to count as the user's own, and a like has to turn 4 into 5, not 41.
  const own = { member_id: '10001' }
  const { text, tap, type, toast, top, dialog, sent, find, settle } = await openNotes({
    'talk/exam_comment': {
      total: 3,
      total_page: 1,
      lists: [
        note(1, { content: '一'.repeat(100) }),
        note(2, { ...own, content: '二'.repeat(101), unit_school: '省中医院', like_num: '4' }),
        note(3, { reply_num: 1, replies: [{ id: 31, ...own, nickname: '我', content: '旧回复' }] }),
      ],
    },
    'talk/like_action': () => ({ status: likes.shift() }),
    'talk/reply_action': { id: 32 },
    'talk/comment_del': () => deletions.shift(),
  })
  expect(sent('talk/exam_comment')[0]!.fields).toMatchObject({ exam_id: '7', page: '1', limit: '10' })
  // Only notes with more than 100 characters are folded. The first note has exactly 100 and stays
  // open, the second has 101.
  expect(text().match(/点击展开/g)).toHaveLength(1)
  expect(text()).toContain('考友笔记(3)')
  expect(text()).toMatch(/阿敏\s*暂无.*阿敏\s*省中医院/)
  await tap('点击展开')
  expect(find('.few-lines')).toBeUndefined()
  await tap('一'.repeat(100))
  expect(find('删除'), 'somebody else’s').toBeUndefined()
  await tap('取消')
  expect(top().presses, 'of the two sheets, one is left').toBe(1)
  await tap('一'.repeat(100))
  await tap('回复')
  expect((find('textarea') as HTMLTextAreaElement).placeholder).toBe('评论@阿敏')

  // The server answers the first tap with "liked" and the second one with "no longer liked".
  expect(find('[aria-pressed=true]')).toBeUndefined()
  await tap('4')
  await tap('5')
  expect(find('4')).toBeDefined()

  await tap('评论')
  await tap('发送')
  expect(toast()).toBe('请填写内容')
  await type('textarea', '说得对')
  expect(text()).toContain('(3/500)')
  await tap('发送')
  expect(toast()).toBe('评论提交成功！')
  // The type 3 comes from the `replyType` in `openNotes`. Likes and deletions keep the type of the
  // kind 'question', which is 1, as the deletion of the reply below shows.
  expect(sent('talk/reply_action')[0]!.fields).toMatchObject({ content: '说得对', type: 3 })
  expect(text()).toContain('小林同学：说得对')

  // Android's browsers send this event on a long press.
  find('旧回复')!.dispatchEvent(new Event('contextmenu', { bubbles: true }))
  await settle()
  await tap('删除')
  expect(dialog()?.text).toBe('确定删除该回复吗？')
  dialog()!.answer('ok')
  await settle()
  expect(sent('talk/reply_del')[0]!.fields).toEqual({ id: 31, type: 1 })
  expect(text()).not.toContain('旧回复')

  await tap('[aria-label=删除]')
  dialog()!.answer('cancel')
  await settle()
  expect(sent('talk/comment_del')).toEqual([])
  // The first pass meets the refusal, so the count stays at 3 and the note can be deleted again.
  // The second pass succeeds and lowers the count to 2.
  for (const left of [3, 2]) {
    await tap('[aria-label=删除]')
    dialog()!.answer('ok')
    await settle()
    expect(text()).toContain(`考友笔记(${left})`)
  }
  expect(sent('talk/comment_del')[0]!.fields.id).toBe(2)
  expect(text()).not.toContain('二二')
})

test.each([
  [['.author'], 'personal/personal?id=5'],
  [['笔记1', '举报'], 'vip-subject/report?type=1&id=1'],
  [['旧回复', '举报'], 'vip-subject/report?type=0&id=31'],
])('tapping %j opens %s', async (taps, url) => {
  // With two replies under the note, the id 31 in the expected route shows that the tapped reply
  // is reported, not its neighbour or the note.
  const replies = [30, 31].map(id => ({
    id,
    member_id: 6,
    nickname: '大白',
    content: id > 30 ? '旧回复' : '新',
  }))
  const { tap, opened } = await openNotes(
    { 'talk/exam_comment': { total: 1, total_page: 1, lists: [note(1, { replies })] } },
    { canReport: true },
  )
  for (const target of taps) await tap(target)
  expect(opened()).toBe(`/pages/${url}`)
})

test('a like on a note about a lesson tells the server that the note is about a lesson', async () => {
  // This answer has neither `total_page` nor `more`, so the list takes its first page for the
  // last.
  const lists = [note(3, { like_num: '4' })]
  const { tap, sent } = await openNotes({ 'talk/video_heart': { total: 1, lists } }, { kind: 'lesson' })
  await tap('4')
  expect(sent('talk/like_action')[0]!.fields).toEqual({ id: 3, type: 2 })
})

test('if a note has no text, the other notes are still shown', async () => {
  // `readNotes` turns the missing text into '' and the missing replies into an empty list.
  // Otherwise reading the length of `null` would throw while the notes are drawn.
  const lists = [note(1, { content: null, replies: null }), note(2)]
  const { text } = await openNotes({ 'talk/exam_comment': { total: 2, total_page: 1, lists } })
  expect(text()).toContain('笔记2')
})

test.each(['the reply', 'the list'])(
  'a reply sent just before the notes are reopened stands first, even if the server answers %s last',
  async last => {
    const answers: Record<string, (answer: unknown) => void> = {}
    // Keeps the function that settles the promise under the request's name, so the test decides
    // which answer arrives first.
    const held = (name: string) => new Promise(resolve => (answers[name] = resolve))
    const old = { id: 31, member_id: 5, nickname: '阿敏', content: '旧回复' }
    const page = () => ({ total: 1, total_page: 1, lists: [note(1, { reply_num: 1, replies: [old] })] })
    // Only the first reading of the list is answered at once. The one caused by reopening waits.
    let opened = 0
    const { tap, type, text, settle } = await openNotes({
      'talk/exam_comment': () => (opened++ ? held('the list') : page()),
      'talk/reply_action': () => held('the reply'),
    })
    await tap('.van-icon-chat-o')
    await type('textarea', '新回复')
    await tap('发送')
    await tap('关闭')
    await tap('打开')
    // Sorts the name in `last` to the end. If the reply is answered last, it is put into the list
    // already reloaded. If the list is last, it replaces the notes without knowing the new reply,
    // which has to be added again.
    for (const name of ['the reply', 'the list'].sort((a, b) => Number(a === last) - Number(b === last))) {
      answers[name]!(name === 'the list' ? page() : { id: 32 })
      await settle()
    }
    expect(text()).toMatch(/小林同学：新回复.*阿敏：旧回复/)
  },
)

test.each([
  [true, '2'],
  [false, '1'],
])(
  'on a page that counts new replies (%s), a note with one reply shows %s after another one',
  async (countsReplies, number) => {
    const { tap, type, find } = await openNotes(
      {
        'talk/exam_comment': { total: 1, total_page: 1, lists: [note(1, { reply_num: '1' })] },
        'talk/reply_action': { id: 32 },
      },
      { countsReplies },
    )
    await tap('.van-icon-chat-o')
    await type('textarea', '说得对')
    await tap('发送')
    // The number beside the icon is `reply_num`, not the length of `replies`: it starts at 1
    // although the mocked note lists no reply.
    expect(find('.van-icon-chat-o')!.parentElement!.textContent!.trim()).toBe(number)
  },
)

test('a deletion that is never answered doesn’t block other deletions', async () => {
  const lists = [1, 2].map(id => note(id, { member_id: 10001 }))
  const { root, text, dialog, settle } = await openNotes({
    'talk/exam_comment': { total: 2, total_page: 1, lists },
    'talk/comment_del': ({ fields }: { fields: { id: number } }) =>
      fields.id === 1 ? new Promise(() => {}) : {},
  })
  // `querySelectorAll` returns a fixed list, so the loop still reaches the second button whatever
  // the first deletion does to the page.
  for (const button of root.querySelectorAll<HTMLElement>('[aria-label=删除]')) {
    button.click()
    dialog()!.answer('ok')
    await settle()
  }
  expect(text()).toContain('笔记1')
  expect(text()).not.toContain('笔记2')
})

test('if the server’s answer to a deletion is lost, the list still shows all the notes that are left', async () => {
  // The server has two notes on each page and refuses page 2 while all four exist. After the
  // deletion, page 1 holds notes 2 and 3, and page 2 holds note 4. Merely adding page 2 to the
  // notes loaded before would leave out note 3, which has moved to page 1.
  let left = [1, 2, 3, 4].map(id => note(id, { member_id: 10001 }))
  const { text, tap, dialog, settle } = await openNotes({
    'talk/exam_comment': ({ fields: { page } }: { fields: { page: string } }) =>
      page === '2' && left.length === 4
        ? { code: 0, msg: '稍后再试' }
        : { total: 4, total_page: 2, lists: left.slice(2 * Number(page) - 2, 2 * Number(page)) },
    'talk/comment_del': () => {
      // The server does delete the note, but the page sees only a network failure and must read
      // the list again to find out.
      left = left.slice(1)
      return 'offline'
    },
  })
  await tap('[aria-label=删除]')
  dialog()!.answer('ok')
  await settle()
  expect(text()).not.toContain('笔记1')
  expect(text()).toMatch(/笔记2.*笔记3.*笔记4/)
})

test('a reply just written disappears when it is deleted, even if the answer to the deletion is lost', async () => {
  let replies: unknown[] = []
  const { text, tap, type, dialog, settle } = await openNotes({
    'talk/exam_comment': () => ({ total: 1, total_page: 1, lists: [note(1, { replies })] }),
    'talk/reply_action': { id: 32 },
    'talk/reply_del': () => {
      // The reply must also be forgotten by `useNotes`, which puts replies written on this page
      // back into a reloaded list that lacks them.
      replies = []
      return 'offline'
    },
  })
  await tap('.van-icon-chat-o')
  await type('textarea', '说得对')
  await tap('发送')
  // From here on the server's list contains the reply, with the same id that the answer to sending
  // it gave.
  replies = [{ id: 32, member_id: 10001, nickname: '小林同学', content: '说得对' }]
  await tap('说得对')
  await tap('删除')
  dialog()!.answer('ok')
  await settle()
  expect(text()).not.toContain('小林同学：说得对')
  expect(dialog(), 'what was done says nothing of the network').toBeUndefined()
})
