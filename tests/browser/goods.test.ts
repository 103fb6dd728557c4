/*
 * Orders goods in two ways: in the app with a variant, another address and a repeated payment, and
 * in a browser with the balance alone. Both tests follow the address behind the "#" to see which
 * page the order leads to.
 */
import { expect, test } from 'vitest'
import { onTop, open, origin, page, shown, signIn } from './phone'

test('a variant of an item is ordered to another address, and paid after a first payment was cancelled', async () => {
  await open('/pages/goods/detail?id=501')
  await onTop('立即抢购').tap()
  const sheet = page.getByRole('dialog')
  await sheet.getByText('2027版+索引贴').tap()
  await sheet.getByText('确定').tap()
  await onTop('规格：2027版+索引贴').waitFor()
  await page.locator('.frame:visible .address').tap()
  await onTop('林建国').tap()
  await onTop('￥8.00').waitFor()
  // Kept from before the order is made, so that the payment page and the result can be compared
  // with the price the user agreed to.
  const price = await page.locator('.frame:visible footer .price').innerText()
  await onTop('去付款').tap()

  await expect.poll(shown).toContain('#/pages/goods/pay?order_id=')
  await onTop(price).waitFor()
  // Cancelling has to leave the button usable, because the second round pays the same order.
  for (const outcome of ['取消支付', '支付成功']) {
    await onTop('确认支付').tap()
    await page.getByText(outcome, { exact: true }).tap()
  }
  await onTop(`支付金额：${price}`).waitFor()
  await onTop('返回首页').tap()
  await expect.poll(shown).toBe('#/pages/index/index')
})

test('in a browser, an order that the balance pays whole needs no payment page', async () => {
  await signIn('web')
  await page.goto(`${origin}/#/pages/goods/purchase?id=504`)
  await page.getByRole('switch', { name: '余额抵扣' }).tap()
  // The balance has to cover the whole price. A rest would still have to be paid.
  await page.getByPlaceholder('请输入想要抵扣的整数余额').fill('18')
  await onTop('去付款').tap()
  await expect.poll(shown).toContain('#/pages/pay_result/pay_result?order_id=')
  await onTop('支付成功！感谢你的购买').waitFor()
})
