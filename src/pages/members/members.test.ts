/*
 * Checks the membership page, mainly its subject picker, against answers that arrive late or
 * refuse a change. Pushing another page and going back makes the page load again, which is how the
 * tests get a second answer to `base/basic` while the picker is in use. The remaining tests open
 * neighbouring pages and look for a picture or the sign of a live lesson.
 */
import { expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { openPage } from '../../../tests/openPage'

test('a newly chosen subject isn’t overwritten by a late answer that names the old one', async () => {
  const late: (() => void)[] = []
  let slow = false
  const subjects = [
    { id: 1, title: '护士资格' },
    { id: 2, title: '主管护师' },
  ]
  const { tap, find, settle, sent } = await openPage('/pages/members/members', {
    answers: {
      'card/index': { info: { vip_level: 1, guide_status: 1, mid: 8 } },
      'base/basic': async () => {
        if (slow) await new Promise<void>(arrive => late.push(arrive))
        return { info: subjects[0], lists: subjects }
      },
      'index/basic_action': null,
      'card/problem': { lists: [] },
    },
  })
  // From here on `base/basic` waits, so the reload caused by coming back is still pending when the
  // user picks a subject.
  slow = true
  push('/pages/tabbar/member/commonProblem')
  await settle()
  back()
  await settle()
  await tap('护士资格')
  await tap('主管护师')
  const asked = sent('card/index').length
  await tap('.van-picker__confirm')
  expect(sent('card/index'), 'the membership of the new subject').toHaveLength(asked + 1)
  // The `sid` sent equals the `mid` of the earlier membership answer, not the id of a subject,
  // which is 1 or 2.
  expect(sent('card/index').at(-1)!.fields).toEqual({ sid: '8' })
  // This answer was asked for before the change and still names 护士资格, so the page has to drop it.
  late[0]!()
  await settle()
  expect(find('.bar button')?.textContent).toBe('主管护师')
})

test('the subject selected in the picker stays selected while the page loads again', async () => {
  const { answer, next } = held()
  let reply: unknown = { code: 0, msg: '请稍后再试' }
  const subjects = [1, 2, 3].map(id => ({ id, title: `科目${id}` }))
  const page = await openPage('/pages/members/members', {
    answers: {
      'card/index': { info: { vip_level: 1, guide_status: 1 } },
      'base/basic': answer,
      'index/basic_action': () => reply,
      'card/problem': { lists: [] },
    },
  })
  // The subjects are copied for each answer, so the current one is never the same object as its
  // entry in the list. A page that compared objects rather than ids would find no match.
  const arrive = (own: number) => {
    next({ info: subjects[own], lists: subjects.map(subject => ({ ...subject })) })
    return page.settle()
  }
  const chosen = () => page.find('.van-picker-column__item--selected')?.textContent
  await page.tap('[aria-label=选择科目]')
  await arrive(1)
  expect(chosen(), 'opened early, it still takes what comes').toBe('科目2')

  push('/pages/tabbar/member/commonProblem')
  await page.settle()
  back()
  await page.settle()
  // The picker is still open from before. The user moves to 科目3, then an answer names 科目1 as
  // current, and the picker must not jump back.
  await page.tap('科目3')
  await arrive(0)
  expect(chosen()).toBe('科目3')
  await page.tap('.van-picker__confirm')
  // A refused change leaves the old subject on the page and the picker ready for another try.
  expect(page.find('.bar button')?.textContent, 'refused').toBe('科目1')
  reply = null
  await page.tap('.van-picker__confirm')
  expect(page.find('.bar button')?.textContent).toBe('科目3')
  // The popup may take a moment to hide, so its absence is waited for.
  await vi.waitFor(() => expect(page.find('.van-popup:not([style*="display: none"])')).toBeUndefined())
  expect(page.sent('basic_action').map(({ fields }) => fields.id)).toEqual([3, 3])
})

test.each([
  ['showimage?imgurl=/compared.png', 'img[src$="/compared.png"]'],
  ['member/index', 'img[src$="/member/s-1.png"]'],
])('%s shows its picture', async (url, picture) => {
  expect((await openPage(`/pages/members/${url}`)).find(picture)).toBeDefined()
})

test.each(['/pages/members/members', '/pages/me/me'])('%s shows the lesson that is live', async url => {
  const page = await openPage(url, { answers: { 'base/live_schedule': { info: { id: 3 } } } })
  expect(page.sent('base/live_schedule')[0]!.fields).toEqual({ type: '1' })
  expect(page.find('[aria-label=直播中]')).toBeDefined()
})
