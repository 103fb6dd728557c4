/*
 * Opens the pages of a news article and a community question with prepared server answers, then
 * compares the requests and the visible text with what `useThread` should cause. The first test
 * runs the same steps on both pages, with the differences in a table. Two more cover a reply that
 * fails to send and a web page that doesn't know its user yet. Steps within a test build on each
 * other, so their order matters.
 */
import { expect, test } from 'vitest'
import { held } from '../../../tests/held'
import { openPage } from '../../../tests/openPage'

/**
 * The user's id is a string here and a number in the reply below. Both must count as the user's
 * own, or the delete buttons would be missing.
 */
const entry = {
  id: 71,
  member_id: '10001',
  nickname: '小林同学',
  avatar: '',
  content: '好'.repeat(101),
  like_num: '12',
  like_status: '0',
  reply_num: '0',
  replies: [{ id: 81, member_id: 10001, nickname: '小林同学', content: '旧回复' }],
}

const news = { info: { title: '报名开始', read_num: '3', url: '', content: '<p>正文</p>' }, items: [] }
const question = { info: { content: '怎么背？', avatar: '', nickname: '阿敏', comment_num: '1' } }

test.each([
  {
    route: 'hotspot_detail',
    record: { 'message/information_info': news },
    list: 'talk/information',
    page: { total_page: '1' },
    orders: [{}, {}],
    write: '写留言',
    noun: '留言',
    type: 1,
    folds: true,
  },
  {
    route: 'question_detail',
    record: { 'message/question_info': question },
    list: 'talk/question',
    page: { more: '0' },
    orders: [{ type: '1' }, { type: '2' }],
    write: '添加回答',
    noun: '回答',
    type: 3,
    folds: false,
  },
])(
  '$route: users can like, reply, write and delete',
  async ({ route, record, list, page, orders, write, noun, type, folds }) => {
    // `type` becomes `enter` because the table row already has a `type`: the number sent with
    // likes and deletions.
    const {
      tap,
      type: enter,
      find,
      text,
      toast,
      dialog,
      sent,
      settle,
    } = await openPage(`/pages/message_center/${route}?id=5`, {
      answers: {
        ...record,
        [list]: { ...page, lists: [entry] },
        'talk/like_action': { status: '1' },
        'talk/reply_action': { id: '82' },
      },
    })
    const fieldsOf = (path: string) => sent(path).map(({ fields }) => fields)
    expect(fieldsOf(list)).toEqual([{ id: '5', ...orders[0], page: '1', limit: '10' }])
    expect(text().includes('点击展开')).toBe(folds)
    expect(text()).toMatch(/报名开始\s*3人·已阅读\s*3\s*正文|怎么背？.*1条回答/)
    expect(text()).not.toContain('暂无')

    await tap('12')
    expect(find('13')).toBeDefined()
    expect(fieldsOf('talk/like_action')).toEqual([{ id: 71, type }])

    await tap('评论')
    await enter('textarea', '新回复')
    await tap('提交')
    // `replyType` is 3 for both pages, so a reply on the news page carries 3 although the like
    // before it carried 1.
    expect(fieldsOf('talk/reply_action')).toEqual([{ id: 71, content: '新回复', type: 3 }])
    expect([text().includes('小林同学：新回复'), !!find('评论')], 'its number stays').toEqual([true, true])

    // The new reply has the id 82 from the server's answer and the old one has 81, so the
    // deletions must arrive in this order.
    for (const reply of ['新回复', '旧回复']) {
      await tap(reply)
      expect(text()).not.toMatch(/举报|回复取消/)
      await tap('删除')
      dialog()!.answer('ok')
      await settle()
    }
    expect(fieldsOf('talk/reply_del')).toEqual([
      { id: 82, type },
      { id: 81, type },
    ])

    await tap(write)
    const send = [...document.querySelectorAll<HTMLButtonElement>('.send')].find(
      ({ textContent }) => textContent?.trim() === '发送',
    )!
    expect(send.disabled).toBe(true)
    // The spaces around the text must not reach the server: the request checked below contains 写一句
    // alone.
    await enter('textarea[placeholder=输入留言内容]', ' 写一句 ')
    await tap('发送')
    expect(toast()).toBe('提交成功')
    expect(fieldsOf(`${list}_action`)).toEqual([{ id: '5', content: '写一句' }])
    // Sending a note loads the list again from page 1. The question page changes `type` from 1 to
    // 2, the value of `newest`, while the news page has no order and repeats its first request.
    expect(fieldsOf(list)[1], 'the newest first').toEqual({ id: '5', ...orders[1], page: '1', limit: '10' })

    // The reloaded list contains comment 71 again, because its answer is fixed. Deleting it
    // empties the list, which brings up the 暂无 text that was absent at the start.
    await tap('[aria-label=删除]')
    expect(dialog()?.text).toBe(`确定删除该${noun}吗？`)
    dialog()!.answer('ok')
    await settle()
    expect(fieldsOf('talk/comment_del')).toEqual([{ id: 71, type }])
    expect(text()).toContain(`暂无${noun}`)
  },
)

test('an unsent reply to one comment is kept, and doesn’t appear in the reply to another comment', async () => {
  const others = [
    { ...entry, id: 72, nickname: '阿敏' },
    { ...entry, id: 73, nickname: '大白' },
  ]
  const { tap, type, root, sent, find, settle } = await openPage(
    '/pages/message_center/hotspot_detail?id=5',
    {
      answers: {
        'message/information_info': news,
        'talk/information': { total_page: 1, lists: others },
        'talk/reply_action': { code: 0, msg: '稍后再试' },
      },
    },
  )
  const field = () => find('textarea') as HTMLTextAreaElement
  // Both comments have the same icon, so its place picks the comment: 0 is the one by 阿敏, 1 the
  // one by 大白.
  const answer = async (place: number) => {
    root.querySelectorAll<HTMLElement>('.van-icon-chat-o')[place]!.click()
    await settle()
  }
  await answer(0)
  await type('textarea', '给阿敏')
  await tap('提交')
  await tap('[aria-label=关闭]')
  await answer(1)
  expect([field().value, field().placeholder]).toEqual(['', '评论@大白'])
  await answer(0)
  expect(field().value).toBe('给阿敏')
  await tap('提交')
  // Both attempts go to comment 72: opening the form for 73 in between must not redirect the kept
  // text.
  expect(sent('talk/reply_action').map(({ fields }) => fields.id)).toEqual([72, 72])
})

test('on the web, users can delete their own comments as soon as the page knows who they are', async () => {
  const user = held()
  const { find, settle } = await openPage('/pages/message_center/hotspot_detail?id=5', {
    edition: 'web',
    user: { token: 'sample-user' },
    answers: {
      'message/information_info': news,
      'talk/information': { total_page: 1, lists: [entry] },
      'center/main': user.answer,
    },
  })
  // The comments have been answered but `center/main` is still held back, so nothing can be
  // recognised as the user's own yet.
  expect(find('[aria-label=删除]')).toBeUndefined()
  user.next({ info: { id: '10001', nickname: '小林同学', avatar: '' } })
  await settle()
  expect(find('[aria-label=删除]')).toBeDefined()
})
