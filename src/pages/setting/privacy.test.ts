/*
 * Scripts how the server treats a new privacy choice, and checks that the page shows the stored
 * choice rather than the tapped one. Each row pairs an answer with whether the choice was stored.
 */
import { expect, test, vi } from 'vitest'
import { openPage, type SentRequest } from '../../../tests/openPage'

const question = '哪些人可以看我的学习记录'

test.each<[name: string, reply: unknown, isTaken: boolean, toast: string | undefined]>([
  ['that is saved', {}, true, '设置成功！'],
  ['that is saved, though the answer was lost', 'offline', true, '设置成功！'],
  ['that never reached the server', 'offline', false, undefined],
  ['that is refused', { code: 0, msg: '请稍后再试' }, false, '请稍后再试'],
])('after a choice %s, the page shows who can see the study record', async (_, reply, isTaken, toast) => {
  let type = '1'
  const page = await openPage('/pages/setting/privacy', {
    answers: {
      'center/privacy_action': ({ method, fields }: SentRequest) => {
        if (method !== 'POST') return { code: 1, type }
        // Stored before the reply goes out, so a later load can reveal a choice whose answer was
        // lost.
        if (isTaken) type = String(fields.type)
        return reply
      },
    },
  })
  await page.tap(question)
  await page.tap('仅自己')
  expect([page.toast(), !!page.dialog()]).toEqual([toast, reply === 'offline' && !isTaken])
  expect(page.text()).toContain(`${question}${isTaken ? '仅自己' : '所有人'}`)
  expect(page.find('[aria-pressed=true]')?.textContent?.trim()).toBe(isTaken ? '仅自己' : '所有人')
  // A closed popup may stay in the document with `display: none`, so visibility is tested, not
  // presence.
  const isOpen = () => !!page.find('.van-popup:not([style*="display: none"])')
  await vi.waitFor(() => expect(isOpen()).toBe(!isTaken))
})
