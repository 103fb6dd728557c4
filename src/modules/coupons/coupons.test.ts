/*
 * Checks the short and the large-print wording of coupons for each `type`, including missing
 * amounts.
 */
import { expect, test } from 'vitest'
import { type CouponItem, couponChip, couponValue } from './coupons'

// A `full_money` of '0' counts as no minimum, and 85 percent reads as 8.5折, since 85 / 10 = 8.5.
test.each<[Partial<CouponItem>, chip: string, value: string, condition?: string]>([
  [{ type: 1, money: '10.00' }, '立减10.00', '10', '无门槛'],
  [{ type: 2, money: '5.00', full_money: '29' }, '满29减5.00', '5', '满29可使用'],
  [{ type: 2, money: '5.00', full_money: '0' }, '立减5.00', '5'],
  [{ type: 3, discount_num: 85 }, '8.5折', '8.5'],
  [{ type: 1 }, '新人券', ''],
])('the coupon %j reads "%s"', (fields, chip, value, condition) => {
  const coupon = { name: '新人券', ...fields } as CouponItem
  expect(couponChip(coupon)).toBe(chip)
  expect(couponValue(coupon)).toMatchObject(condition ? { value, condition } : { value })
})
