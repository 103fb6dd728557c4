/*
 * Opens the trial exam on top of the subscribe page with `open`, walks three ways to its end and
 * checks that the teacher's QR code appears without another request to the server. The helper
 * counts the requests once loading is done, and a faked clock lets the exam run past its time
 * first. The clock is set up once for all three roads, while every road opens its own page.
 */
import { expect, test, vi } from 'vitest'
import { pressBack } from '@/runtime/backKey'
import { push } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'

const question = (id: number, type = 1) => ({
  id,
  name: `题干${id}`,
  type,
  option: ['A', 'B'].map(value => ({ name: value, value, text: `选项${id}${value}` })),
  answer: 'A',
  analyze: '',
  num: id,
})
const parts = [
  { id: 1, name: '第一部分', alias_name: '单选题', remark: '选一个', exams: [question(1), question(2)] },
  { id: 2, name: '第二部分', alias_name: '多选题', remark: '选几个', exams: [question(3, 2)] },
]

async function open() {
  const page = await openPage('/pages/subscribe/subscribe', {
    edition: 'web',
    answers: {
      'examination/exams': { info: { id: 9, exam_minutes: '100', er_code: '/qr.png' }, lists: parts },
    },
  })
  push('/pages/subscribe/artificial_exam?chapter_id=9&type=1&id=7&tid=5')
  await page.settle()
  // Taken after the page has settled, so the requests that load the exam don't count as something
  // the trial sent.
  const before = page.requests.length
  return {
    ...page,
    hasEnded: () => !!page.find('添加老师微信正式开考'),
    /** Whether the trial has sent anything to the server. It must not. */
    hasSent: () => page.requests.length > before,
  }
}

test('however a trial exam is finished, it ends with the teacher’s QR code, and going back leaves the exam', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] })
  const roads = [['交卷'], ['下一题', '下一题'], ['选项1A', '下一题', '选项2B', '下一题', '是', '选项3A']]
  for (const road of roads) {
    const { tap, find, hasEnded, hasSent, stack, text, sent } = await open()
    await vi.advanceTimersByTimeAsync(102 * 60_000)
    expect(text(), 'the end of the time changes nothing').toContain('剩余时间：-3分钟')
    expect(text()).toContain('测试考生')
    // The link's `chapter_id=9` is sent as `id`; its own `id=7` isn't sent.
    expect(sent('examination/exams')[0]!.fields).toEqual({ id: '9', type: '1', tid: '5' })
    for (const step of road) {
      // Checked before every step, so a road that ended before its last tap would fail here.
      expect(hasEnded(), step).toBe(false)
      if (step === '是') await vi.advanceTimersByTimeAsync(450)
      await tap(step)
      await vi.advanceTimersByTimeAsync(350)
    }
    expect([hasEnded(), !!find('img[src="/qr.png"]')]).toEqual([true, true])
    await tap('.van-overlay')
    expect([hasEnded(), hasSent()]).toEqual([true, false])
    pressBack()
    expect(stack()).toEqual(['/pages/subscribe/subscribe'])
  }
})
