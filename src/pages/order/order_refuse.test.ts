/*
 * Checks the page where a user asks for a refund or returns goods. `open` loads it with a made-up
 * order, `choose` picks a reason by its place in the list and `posted` gives the applications sent
 * so far. A submission passes the check of the form, then a dialog, then the request, and the
 * tests let it fail at these points. Timeouts are faked, so the wait after a refusal takes no real
 * time.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openPage, type PageOptions } from '../../../tests/openPage'

vi.mock('@/modules/pictures/shrink', () => ({ shrink: async (file: File) => file }))

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})

/**
 * `status` is what the server says about the order, `type` what the link says. They are the same
 * unless a test passes both.
 */
const open = (status: string, answers: PageOptions['answers'] = {}, type = status) =>
  openPage(`/pages/order/order_refuse?id=7&type=${type}`, {
    answers: {
      'order/refund': {
        info: { order_no: 'N7', status, pay_amount: '34.00', freight_money: '8.00', refund_amount: '26.00' },
        lists: [
          { id: 71, object_title: '便签', object_img: '/71.png', spec_name: '横线', pay_amount: '18.00' },
        ],
      },
      ...answers,
    },
  })

type OpenPage = Awaited<ReturnType<typeof open>>

async function choose(page: OpenPage, place: number) {
  await page.tap('请选择')
  page.root.querySelectorAll<HTMLElement>('.van-picker-column__item')[place]!.click()
  await page.settle()
  await page.tap('确认')
}

const posted = (page: OpenPage) =>
  page
    .sent('order/refund_action')
    .filter(({ method }) => method === 'POST')
    .map(({ fields }) => fields)

test('a refund needs only a reason; it can be sent again at once after a network error, and 5 seconds after a refusal', async () => {
  let answer: unknown = 'offline'
  const page = await open('1', { 'order/refund_action': () => answer })
  expect(page.sent('order/refund')[0]!.fields).toEqual({ id: '7' })
  expect(page.text()).toContain(
    '订单编号：N7订单金额：￥34.00运费：￥8.00退款金额：￥26.00便签规格：横线￥18.00',
  )
  expect(page.find('img[src="/71.png"]')).toBeDefined()
  expect(page.text()).not.toContain('上传凭证')
  await page.tap('提交')
  expect(page.toast()).toBe('请选择原因')
  await choose(page, 0)

  await page.tap('提交')
  await page.tap('提交')
  await page.tap('确定')
  expect(posted(page)).toEqual([{ reason: '不想要了', id: '7' }])
  // This tap sends nothing: the count of 2 below is made up of the request that failed and the one
  // that was refused.
  await page.tap('确定')
  answer = { code: 0, msg: '商品已发出' }
  await page.tap('提交')
  await page.tap('确定')
  // After 4999 ms a tap still opens no dialog and sends nothing; one more ms completes the 5
  // seconds.
  vi.advanceTimersByTime(4999)
  await page.tap('提交')
  expect([page.toast(), page.dialog(), posted(page).length]).toEqual(['商品已发出', undefined, 2])
  vi.advanceTimersByTime(1)
  await page.settle()
  answer = null
  await page.tap('提交')
  await page.tap('确定')
  expect(page.text()).toContain('你的申请已提交，等待平台审核')
})

test('a return also takes an explanation and pictures', async () => {
  const page = await open('2', { 'base/upload': { url: '/files/a.png' } })
  expect(page.text()).toContain('申请退货')
  await choose(page, 2)
  await page.tap('提交')
  expect(page.toast()).toBe('填写详情说明')
  await page.type('textarea', '颜色不对')
  await page.pick()
  await page.tap('提交')
  page.dialog()!.answer('dismissed')
  await page.settle()
  expect(posted(page)).toEqual([])
  await page.tap('提交')
  await page.tap('确定')
  expect(posted(page)).toEqual([{ reason: '发错货', id: '7', images: '/files/a.png', explain: '颜色不对' }])

  // The link still says type 1, but the server already says status 2. The page follows the server
  // and offers the fields of a return.
  const sentMeanwhile = await open('2', {}, '1')
  expect(sentMeanwhile.text()).toContain('上传凭证')
})
