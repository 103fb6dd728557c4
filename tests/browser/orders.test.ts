/*
 * Takes two orders of the sample shop through their states, one from payment to deletion, the
 * other through a return of goods. The steps build on each other: `card` finds an order only in
 * the state that the step before should have led to, so a tap on it also waits for that state.
 * Where the shop needs time to change a state, `askUntil` searches again and again.
 */
import { expect, test } from 'vitest'
import { onTop, open, page, shown } from './phone'

const dialog = (button: string) => page.getByRole('dialog').getByText(button, { exact: true }).tap()

/** The card of the order with the number `no` in the list, if the card shows `state`. */
const card = (no: string, state: string) =>
  page.locator('.frame:visible .order').filter({ hasText: no }).filter({ hasText: state })

/**
 * Repeats the search until the order shows `state`. The sample shop needs a few seconds, for example to send the goods.
 */
async function askUntil(no: string, state: string) {
  await expect
    .poll(
      async () => {
        await onTop('搜索').tap()
        // Unlike a tap, `count` doesn't wait for elements, so the new list gets half a second to
        // appear.
        await page.waitForTimeout(500)
        return card(no, state).count()
      },
      { timeout: 15_000 },
    )
    .toBe(1)
}

test('an order is paid from the list, sent after a reminder, received and deleted', async () => {
  const no = '202790001'
  await open('/pages/order/order_list?left=1')
  await card(no, '待付款').getByText('去支付').tap()
  await onTop('立即支付').tap()
  await onTop('确认支付').tap()
  await page.getByText('支付成功', { exact: true }).tap()
  await onTop('支付成功！感谢你的购买').waitFor()
  await page.goBack()
  await onTop('提醒发货').tap()
  await onTop('已提醒').waitFor()
  await page.goBack()
  await askUntil(no, '待收货')
  await card(no, '待收货').getByText('确认收货').tap()
  await dialog('确认')
  await card(no, '已完成').getByText('删除订单').tap()
  await dialog('确定')
  // An empty state fits any card, so the count is 0 only if the order is gone from the list,
  // whatever its state.
  await expect.poll(() => card(no, '').count()).toBe(0)
})

test('a user asks to return goods, with a picture, sends them back and can track the parcel', async () => {
  const no = '202780099'
  await open('/pages/order/order_list?left=1')
  await card(no, '待收货').getByText('申请退货').tap()
  await onTop('请选择').tap()
  await dialog('确认')
  await page.locator('.frame:visible textarea').fill('盒子压坏了')
  await page.locator('.frame:visible input[type=file]').setInputFiles('public/static/teacherqr.png')
  // The button for removing the picture shows that the form has taken it, so it is there before
  // the form is submitted.
  await page.getByLabel('删除图片').waitFor()
  await onTop('提交').tap()
  await dialog('确定')
  await onTop('返回订单').tap()
  await askUntil(no, '退货中')
  await card(no, '退货中').locator('.goods').tap()
  await onTop('退货单号').tap()
  await page.getByPlaceholder('请输入退货物流单号').fill('SF1234567890')
  await onTop('请选择').tap()
  await dialog('确认')
  await onTop('提交').tap()
  await onTop('返回上一页').tap()
  await onTop('查看物流').tap()
  await expect.poll(shown).toContain('order_logistics?type=2')
  await onTop('运单编号：SF1234567890').waitFor()
})
