/*
 * Drives the address page through listing, editing, adding, deleting and picking addresses, with
 * canned answers that accept, refuse or lose a request. The tests compare the messages, the form
 * and the fields sent, and count requests to see when the list is loaded again. Several answers
 * read variables that a test changes on the way, so the same button can first fail and later
 * succeed.
 */
import { expect, test } from 'vitest'
import { openPage, type SentRequest } from '../../../tests/openPage'

const address = {
  id: 7,
  name: '王小明',
  mobile: '13800000001',
  province: '江苏省',
  city: '南京市',
  district: '鼓楼区',
  address: '人民路1号',
  type: 0,
}

/** The default address, which comes first in the list. */
const other = { ...address, id: 3, name: '李红', type: 1 }

const save = '.form [type=submit]'

test('an address changes only if the server accepts that, and a refused change can be sent again', async () => {
  // Shared by the three changing requests and read at each of them: first a refusal, then a lost
  // connection, and finally null, which the page takes as success.
  let refusal: unknown = { code: 0, msg: '地址有误' }
  const { tap, type, find, toast, sent, text, dialog, settle } = await openPage('/pages/setting/address', {
    answers: {
      'center/address': { lists: [other, address] },
      'base/areas': { lists: [] },
      'center/address_edit': () => refusal,
      'center/address_del': () => refusal,
      'center/address_default': () => refusal,
    },
  })
  expect(text()).toContain('江苏省 南京市 鼓楼区 人民路1号')
  expect(find('.empty')).toBeUndefined()
  await tap('设为默认')
  expect(toast()).toBe('地址有误')
  await tap('删除')
  await tap('.van-dialog__cancel')
  expect(sent('center/address_del')).toHaveLength(0)
  await tap('删除')
  await tap('.van-dialog__confirm')
  expect(toast()).toBe('地址有误')
  // Exactly one request each: the cancelled deletion sent nothing, and the refused ones weren't
  // repeated.
  for (const path of ['center/address_default', 'center/address_del'])
    expect(sent(path).map(({ fields }) => fields)).toEqual([{ id: address.id }])

  await tap('修改')
  expect(text()).toContain('江苏省 - 南京市 - 鼓楼区')
  await type('[name=mobile]', '12800000001')
  await tap(save)
  expect(toast()).toBe('请填写正确的手机号')
  await type('[name=mobile]', '13900000001')
  await tap(save)
  expect(toast()).toBe('地址有误')
  // Still the request from opening the page: a refused change doesn't load the list again.
  expect(sent('center/address')).toHaveLength(1)

  refusal = 'offline'
  await tap(save)
  expect(dialog()?.title).toBe('出错啦！')
  await tap('.van-dialog__confirm')
  // After the failure the form keeps the new number for another try, while the list keeps the old
  // one.
  expect(find('[name=mobile]')).toHaveProperty('value', '13900000001')
  expect(text()).toContain('13800000001')
  // Counted here rather than assumed, so the check below measures just the requests made after
  // this point.
  const asked = sent('center/address').length

  refusal = null
  // Two clicks before the server answers must send one request.
  find(save)!.click()
  find(save)!.click()
  await settle()
  expect(toast()).toBe('地址修改成功！')
  const edits = sent('center/address_edit').map(({ fields }) => fields)
  // One refused, one lost and one accepted edit, all with the same fields. The number starting
  // with 128 never got as far as a request.
  expect(edits).toEqual(Array(3).fill({ ...address, mobile: '13900000001' }))
  expect(sent('center/address').length, 'the new list').toBe(asked + 1)

  await tap('.links button:last-child')
  expect(find('[name=name]')).toHaveProperty('value', other.name)
  await tap('[aria-label=关闭]')
  await tap('添加收货地址')
  expect(text()).toContain('新增收货地址')
  // The form had just held another address, and none of it may remain in the form for a new one.
  expect(find('[name=mobile]')).toHaveProperty('value', '')
})

test('a saved name with more than six characters stays whole and can be corrected; a new name is cut to six', async () => {
  const name = '阿依古丽·买买提'
  const { tap, type, find, sent } = await openPage('/pages/setting/address', {
    answers: { 'center/address': { lists: [{ ...address, name }] }, 'center/address_edit': null },
  })
  await tap('修改')
  await type('[name=mobile]', '13900000001')
  await tap(save)
  expect(sent('center/address_edit')[0]!.fields).toEqual({ ...address, name, mobile: '13900000001' })

  await tap('修改')
  // The name has eight characters. Deleting one and typing it again must work, although seven and
  // eight are both above the limit of six for new names.
  for (const typed of [name.slice(0, -1), name]) await type('[name=name]', typed)
  expect(find('[name=name]')).toHaveProperty('value', name)
  await tap(save)

  await tap('添加收货地址')
  await type('[name=name]', '一二三四五六七')
  expect(find('[name=name]')).toHaveProperty('value', '一二三四五六')
})

test('if the answer to adding an address is lost, the page finds the address on the server, even if its texts come back as numbers', async () => {
  const lists: object[] = [address]
  const { tap, type, sent, toast } = await openPage('/pages/setting/address', {
    answers: {
      'center/address': () => ({ lists }),
      'base/areas': { lists: [{ label: '河南省', children: [{ label: '济源市' }] }] },
      'center/address_add': ({ fields }: SentRequest) => {
        // The server saves the address before the answer gets lost. It returns the digits as
        // numbers and the empty district as null, so a strict comparison with the form would miss
        // it.
        lists.push({
          ...fields,
          id: 8,
          mobile: Number(fields.mobile),
          address: Number(fields.address),
          district: null,
        })
        return 'offline'
      },
    },
  })
  await tap('添加收货地址')
  await type('[name=name]', '王小明')
  await type('[name=mobile]', '13900000001')
  await type('[name=address]', '210000')
  await tap(save)
  expect(toast()).toBe('请选择地区')
  await tap('.region')
  await tap('.van-picker__confirm')
  await tap(save)
  // Success is reported after a single request: sending it again would have created a second
  // address.
  expect([toast(), sent('center/address_add').length]).toEqual(['地址添加成功！', 1])
})

test('the region picker starts at the saved region, and accepts a city without districts', async () => {
  const region = { province: '河南省', city: '济源市', district: '' }
  const { tap, sent, text, top } = await openPage('/pages/setting/address', {
    answers: {
      'center/address': { lists: [{ ...address, ...region }] },
      'base/areas': {
        lists: [
          {
            label: '河南省',
            children: [{ label: '郑州市', children: [{ label: '金水区' }] }, { label: '济源市' }],
          },
        ],
      },
      'center/address_edit': null,
    },
  })
  await tap('修改')
  // The first round turns nothing: 河南省 is already selected, and confirming keeps 济源市, although 郑州市
  // comes first in the list. In the second, the district 金水区 is filled in; in the third, it must
  // disappear again.
  for (const [turned, shown] of [
    ['河南省', '河南省 - 济源市'],
    ['郑州市', '河南省 - 郑州市 - 金水区'],
    ['济源市', '河南省 - 济源市'],
  ] as const) {
    for (const target of ['.region', turned, '.van-picker__confirm']) await tap(target)
    expect(text()).toContain(shown)
  }
  await tap(save)
  expect(sent('center/address_edit')[0]!.fields).toEqual({ ...address, ...region })
  expect(top().presses, 'form and picker are closed').toBe(0)
})

test('an address can be picked while the list is being loaded again', async () => {
  // The first request gets the list, and later ones never get an answer, so the reload stays
  // pending for the rest of the test.
  let answers = 0
  const { tap, storage, sent, toast } = await openPage('/pages/setting/address', {
    answers: {
      'center/address': () => (answers++ ? new Promise(() => {}) : { lists: [other, address] }),
      'base/areas': { lists: [] },
      'center/address_default': null,
    },
  })
  await tap('设为默认')
  expect(toast()).toBe('设置成功！')
  expect(sent('center/address')).toHaveLength(2)
  await tap('王小明')
  // The stored address still has `type` 0, although it has just become the default, because it
  // comes from the rows loaded before.
  expect(storage.get('app_select_address')).toEqual(address)
})
