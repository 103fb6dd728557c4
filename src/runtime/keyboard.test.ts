/*
 * Checks where the focus goes when pages, dialogs and sheets open and close. Both tests open a
 * page of the web edition against the sample server, act on it, and look at
 * `document.activeElement`, either directly or by the text that `read` gets from it.
 */
import { expect, test, vi } from 'vitest'
import { createSampleServer } from '../../server/sampleServer'
import { openPage } from '../../tests/openPage'
import { confirm } from './feedback'
import { back } from './stack'

const { fetch: server } = await createSampleServer()

/** What a screen reader reads: the name of the element in focus. */
const read = () => {
  const { activeElement } = document
  // If nothing has the focus, `body` is the active element and this gives the text of the whole
  // document, which matches no title.
  return activeElement?.getAttribute('aria-label') ?? activeElement?.textContent
}

test('the focus begins at a page’s title, and is back in its place after another page or a dialog, except in text fields', async () => {
  const page = await openPage('/pages/setting/setting', { edition: 'web', server })
  expect(read()).toBe('设置')
  const row = page.find('意见反馈')!.closest<HTMLElement>('button, [role=button]')!
  // A `click()` from a script doesn't move the focus, so the row has to take it first. The end of
  // the test expects it back here.
  row.focus()
  row.click()
  await page.settle()
  expect(read()).toBe('意见反馈')

  await vi.waitFor(() => page.tap('.types button'))
  const field = page.find('textarea')!
  field.focus()
  const asked = confirm({ title: '删除', text: '确定删除？' })
  await page.settle()
  expect(read()).toBe('删除，确定删除？')
  expect(field.closest('[inert]'), 'the page behind').not.toBeNull()
  await page.tap('取消')
  expect(await asked).toBe('cancel')
  await vi.waitFor(() => expect(read(), 'no text field: the keyboard would come up').toBe('意见反馈'))
  expect(field.closest('[inert]')).toBeNull()

  back()
  await page.settle()
  expect(document.activeElement).toBe(row)
})

test('an opened sheet takes the focus, and an exam question that is chosen in the sheet takes it next', async () => {
  const page = await openPage('/pages/vip-subject/detail?course_id=101&chapter_id=1001', {
    edition: 'web',
    server,
  })
  const card = await vi.waitFor(() => page.find('题卡')!.closest('button')!)
  const open = async () => {
    card.focus()
    card.click()
    await page.settle()
    expect(document.activeElement?.getAttribute('role')).toBe('dialog')
  }
  await open()
  page.top().closeLayer()
  await page.settle()
  expect(document.activeElement).toBe(card)
  // This time a question is chosen. The third number leads to the title that starts with “3. ”, so
  // the focus must not return to the card.
  await open()
  await page.tap('.numbers button:nth-child(3)')
  expect(read()).toMatch(/^3\. /)
})
