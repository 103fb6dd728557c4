/*
 * Opens the plan page on top of the settings and checks how the chosen subjects, the reminder and
 * its time become the fields of `every/plan_action`. `openPlan` takes the plan that the server
 * returns and a function that answers each attempt to save. The timers are fake, so a test can
 * skip the wait before the page closes.
 */
import { expect, test, vi } from 'vitest'
import { push } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { openPage } from '../../../tests/openPage'

const subject = (id: number | string, name: string, status: unknown) => ({
  id,
  name,
  exam_num: id === 'all' ? 120 : 60,
  status,
})

async function openPlan(plan: unknown, action: () => unknown = () => ({ code: 1 })) {
  vi.useFakeTimers()
  const page = await openPage('/pages/setting/setting', {
    answers: { 'every/plan': () => plan, 'every/plan_action': action },
  })
  push('/pages/practice/plan')
  await page.settle()
  return page
}

const info = { exam_text: '<p>距考试88天</p>', remind_time: '21:30', remind_status: '0', person_num: 3 }
const lists = [subject('all', '全选', '0'), subject(1, '基础', '1'), subject(2, '内科', '0')]

test('"全选" clears all subjects if all were chosen; if the server refuses the plan, the page stays open', async () => {
  const replies: unknown[] = [{ code: 0, msg: '请稍后再试' }, { code: 1 }]
  const { tap, toast, text, find, sent, stack, settle, top } = await openPlan(
    { info, lists, avatars: ['/zhou.png'] },
    () => replies.shift(),
  )
  expect(text()).toContain('距考试88天')
  expect(text()).toContain('21 : 30')
  expect(text()).toContain('今日参与人数：3人')
  expect(find('img[src="/zhou.png"]')).toBeDefined()
  await tap('做题科目')
  expect(text()).toContain('全选共120题基础60题')
  // 基础 is chosen from the start, so 内科 completes the choice, and 全选 then clears it instead of
  // filling it.
  await tap('内科')
  await tap('全选')
  await tap('确定')
  expect(toast()).toBe('你最少选择一项')
  await tap('保存')
  expect(sent('every/plan_action')).toHaveLength(0)

  await tap('内科')
  await tap('确定')
  expect(top().presses, 'the subjects are closed').toBe(0)
  // The server's plan still marks 基础 and not 内科. The ids '2' in the first request therefore show
  // that the user's own choice outlives the renewal.
  renewScreen()
  await settle()
  await tap('保存')
  expect(toast()).toBe('请稍后再试')
  await tap('基础')
  await tap('每日一练提醒')
  await tap('每日提醒时间')
  await tap('07')
  await tap('确认')
  await tap('保存')
  // The save before this one succeeded, and the page is only waiting to close. This tap must not
  // send a third request.
  await tap('保存')
  expect(sent('every/plan_action').map(({ fields }) => fields)).toEqual([
    { ids: '2', remind_time: '21:30', status: 0 },
    { ids: 'all', remind_time: '07:30', status: 1 },
  ])
  expect(toast()).toBe('设置成功！')
  vi.advanceTimersByTime(1500)
  expect(stack()).toEqual(['/pages/setting/setting'])
})

test('all subjects are chosen if the server marks only "全选"; a reminder stays on', async () => {
  const { tap, text, sent } = await openPlan({
    info: { ...info, remind_status: '1' },
    lists: [subject('all', '全选', '1'), subject(1, '基础', 0), subject(2, '内科', undefined)],
  })
  expect(text()).toContain('基础,内科')
  // The two subjects have no mark of their own, but the mark of 全选 counts for both, so 'all' is
  // sent.
  await tap('保存')
  expect(sent('every/plan_action')[0]?.fields).toEqual({ ids: 'all', remind_time: '21:30', status: 1 })
})

test('a plan that failed to load can’t be overwritten', async () => {
  const { tap, text, sent } = await openPlan({ code: 0, msg: '请稍后再试' })
  expect(text()).toContain('加载失败')
  await tap('保存')
  expect(sent('every/plan_action')).toHaveLength(0)
})
