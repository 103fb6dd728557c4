/*
 * Checks the form for reviewing the products of an order: choosing a product, labels and pictures,
 * sending, and what happens if sending fails. `open` puts the form above an empty order list, so a
 * test can tell from the stack that the form has closed. Closing is delayed, and the tests move a
 * fake clock past that delay.
 */
import { expect, test, vi } from 'vitest'
import { push } from '@/runtime/stack'
import { emptyPages, openPage } from '../../../tests/openPage'

// Hands the picked file on unchanged, so that the tests need no image processing. Vitest moves
// this call above the imports.
vi.mock('@/modules/pictures/shrink', () => ({ shrink: async (file: File) => file }))

const line = (id: number) => ({ id, img: `/${id}.png`, title: `商品${id}` })
const labels = ['发货快', '包装完好', '性价比高'].map((name, i) => ({ id: i + 1, name }))

async function open(answers: Record<string, unknown>) {
  vi.useFakeTimers()
  const page = await openPage('/pages/order/order_list', {
    answers,
    pages: { ...emptyPages, './pages/order/order_evaluation.vue': () => import('./order_evaluation.vue') },
  })
  push('./order_evaluation?id=7')
  await page.settle()
  return page
}

test('the user reviews one of several products, and further taps don’t send the review again', async () => {
  // The tests change this object after the page has opened. The new answer applies from the next
  // request on.
  const answers: Record<string, unknown> = {
    'order/evaluation': { lists: [line(31), line(32)], labels },
    'order/evaluation_action': { code: 0, msg: '请稍后再试' },
  }
  const page = await open(answers)
  expect(page.sent('order/evaluation')[0]!.fields).toEqual({ id: '7' })
  // With several products, the text field appears only after one is chosen. With a single one it
  // is there at once, as the next test shows.
  expect(page.find('textarea')).toBeUndefined()

  expect(page.find('img[src="/32.png"]')).toBeDefined()
  await page.tap('商品31')
  await page.tap('性价比高')
  await page.tap('发货快')
  await page.tap('提交')
  expect(page.toast()).toBe('请输入评价内容！')
  await page.type('textarea', '很好用')
  // Text and labels survive the change of product, so the review goes out with id 32.
  await page.tap('商品32')
  await page.tap('提交')
  expect(page.toast()).toBe('请稍后再试')

  answers['order/evaluation_action'] = { code: 1 }
  await page.tap('提交')
  expect(page.toast()).toBe('评价成功')
  await page.tap('提交')
  // One request was refused and one succeeded; the tap after the success sent none. The labels
  // were tapped as 3, then 1, but are sent in the order of the list.
  expect(page.sent('evaluation_action').map(({ method, fields }) => ({ method, ...fields }))).toEqual(
    Array(2).fill({ method: 'POST', id: 32, content: '很好用', labels: '1,3', images: '' }),
  )
  await vi.advanceTimersByTimeAsync(700)
  expect(page.stack()).toEqual(['/pages/order/order_list'])
})

test('the last review counts as sent even if the server’s reply to it was lost', async () => {
  const answers: Record<string, unknown> = { 'order/evaluation': { lists: [line(31)], labels } }
  answers['order/evaluation_action'] = () => {
    // The review arrives but its reply doesn't. As no product is left to review, the page can
    // conclude that it was saved.
    answers['order/evaluation'] = { lists: [], labels }
    return 'offline'
  }
  const page = await open(answers)
  await page.type('textarea', '很好用')
  await page.tap('提交')
  expect([page.toast(), page.dialog()]).toEqual(['评价成功', undefined])
  await vi.advanceTimersByTimeAsync(700)
  expect(page.stack()).toEqual(['/pages/order/order_list'])
})

test('a user who picks too many pictures is told how many can be added at once', async () => {
  const page = await open({
    'order/evaluation': { lists: [line(31)], labels },
    'base/upload': { url: '/files/a.png' },
  })
  await page.pick(9)
  // Of the 9 files, 3 are kept and the rest dropped.
  expect([page.root.querySelectorAll('.tile img').length, page.toast()]).toEqual([3, '一次最多选择3张图片'])
  await page.type('textarea', '很好用')
  await page.tap('提交')
  expect(page.sent('evaluation_action')[0]!.fields.images).toBe('/files/a.png,/files/a.png,/files/a.png')
})
