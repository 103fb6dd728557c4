/*
 * Tests agreements, applications, identities and receipts through requests to a sample server,
 * which is created anew for each test. Only the date is simulated: a test moves it forward, and
 * the next request then finds the back office's decisions made. The tests rely on the sample
 * agreements, whose ids count up from 501 in the order in which they are launched.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createSampleServer } from '../sampleServer'

/**
 * Only the text matters: it makes each signature distinct, so that a test can tell which one ended
 * up in a document.
 */
const drawing = (text: string) => `data:image/png;base64,${Buffer.from(text).toString('base64')}`

let server: Awaited<ReturnType<typeof createSampleServer>>

beforeEach(async () => {
  server = await createSampleServer()
  // Only `Date` is replaced, so promises and real timers keep working while requests are awaited.
  vi.useFakeTimers({ toFake: ['Date'] })
})
afterEach(() => {
  vi.useRealTimers()
})

/** Sends a request as the sample user with this name, like "second". If `fields` are given, it is a POST request. */
async function ask(path: string, name: string, fields?: object) {
  // An empty object counts as given, too, so `{}` sends a POST request without any values.
  const response = await server.request(`/mobile/contract/${path}`, {
    method: fields ? 'POST' : 'GET',
    headers: { authorization: `${name}-user`, 'content-type': 'application/json' },
    body: fields && JSON.stringify(fields),
  })
  return response.json()
}

/**
 * Moves the date past the time at which decisions are due. Nothing is decided at this moment: an
 * agreement and its receipts are brought up to date when a request reads them.
 */
const backOfficeDecides = () => vi.advanceTimersByTime(30_000)

/**
 * As a form sends them: amounts are in yuan, as a number or as text, and the classes are one text
 * with commas. The server stores cents.
 */
const terms = {
  username: '林小雨',
  mobile: '13800138000',
  subject_id: 11,
  classes_id: '1101,1102',
  year: 2,
  tuition: 5980,
  money: '1000',
  remark: '',
}
/**
 * The phone number is the same as in `terms`, which is what links this student to the agreement.
 * With `type` 0, an identity number that belongs to another account stays there.
 */
const me = {
  username: '林小雨',
  id_card: '320102200001011234',
  mobile: '13800138000',
  code: '123456',
  type: 0,
}

/**
 * Launches an agreement as the teacher "second" and returns its id. The number is fetched first
 * and can be used only once, so a second launch with it must fail. The new agreement is the first
 * in the list, as the newest come first.
 */
async function launched(changes: object = {}) {
  const { contract_no } = (await ask('launch', 'second')).data.info
  expect(await ask('launch', 'second', { ...terms, contract_no, ...changes })).toMatchObject({ code: 1 })
  const { lists } = (await ask('staff_list?type=0', 'second')).data
  expect(lists[0].contract_no).toBe(contract_no)
  expect(await ask('launch', 'second', { ...terms, contract_no })).toMatchObject({ code: 0 })
  return lists[0].id as number
}

test('an agreement goes from its launch to an issued receipt, and teacher and student see the same', async () => {
  const id = await launched()
  backOfficeDecides()
  // The phone number alone gives no access: until the student has confirmed their identity, the
  // agreement has no identity number to compare with.
  expect(await ask(`info?id=${id}`, 'sample')).toMatchObject({ code: 0 })
  expect(await ask('student', 'sample', me)).toMatchObject({ code: 1, data: { status: 2 } })
  const waiting = (await ask(`info?id=${id}`, 'sample')).data.info
  expect(waiting).toMatchObject({ status: 1, role_type: 2, id_card: me.id_card, sign_img: '' })

  expect(await ask('sign_action', 'sample', { id })).toMatchObject({ code: 0, msg: '请先保存签名' })
  await ask('sign', 'sample', { base64: drawing('first') })
  // Replaces the first drawing, as a user has one saved signature.
  await ask('sign', 'sample', { base64: drawing('second') })
  expect(await ask('sign_action', 'second', { id })).toMatchObject({ code: 0 })
  expect(await ask('sign_action', 'sample', { id })).toMatchObject({ code: 1 })
  expect(await ask('sign_action', 'sample', { id })).toMatchObject({ code: 0 })
  // Saved after signing, so it must not get into the agreement. The document below still has to
  // contain the second drawing.
  await ask('sign', 'sample', { base64: drawing('third') })
  backOfficeDecides()
  const { info, lists } = (await ask(`info?id=${id}`, 'second')).data
  expect(info).toMatchObject({ status: 3, role_type: 1, edit_status: 0 })
  expect(lists.map(({ title }: { title: string }) => title)).toEqual([
    '协议生效',
    '学员签署',
    '初审通过',
    '发起协议',
  ])
  const document = await (await server.request(info.contract_file)).text()
  expect(document).toContain(drawing('second'))

  const payment = { id, collect_type: '现金', collect_reason: '培训费', collect_money: '5980.00' }
  expect(await ask('receipt_action', 'sample', payment)).toMatchObject({ code: 0 })
  expect(await ask('receipt_action', 'second', payment)).toMatchObject({ code: 1 })
  // An agreement has one payment at most, so the same request fails the second time.
  expect(await ask('receipt_action', 'second', payment)).toMatchObject({ code: 0 })

  const receipt = { contract_id: id, money: '5000', coupon_money: '', receipt_time: '2026-12-23', remark: '' }
  const add = async (changes: object) => ask('receipt_add', 'second', { ...receipt, ...changes })
  // Returns the sums received, discounted and still open, after checking that the student gets the
  // same data as the teacher except for `role_type`.
  const sums = async () => {
    const [one, other] = await Promise.all(['second', 'sample'].map(name => ask(`receipt?id=${id}`, name)))
    const { money, coupon_money, not_money } = one.data.info
    expect(other.data).toEqual({ ...one.data, info: { ...one.data.info, role_type: 2 } })
    return [money, coupon_money, not_money]
  }
  // The remark makes the back office refuse this receipt later. Until then, its 5000 count as
  // received, so 980.01 more would exceed the 5980 by one cent.
  expect(await add({ remark: '拒绝' })).toMatchObject({ code: 1 })
  expect(await add({ money: '980.01' })).toMatchObject({ code: 0 })
  expect(await sums()).toEqual(['5000.00', '0.00', '980.00'])
  backOfficeDecides()
  // A refused receipt no longer counts, and the whole sum is open again.
  expect(await sums()).toEqual(['0.00', '0.00', '5980.00'])
  const refused = (await ask(`receipt?id=${id}`, 'second')).data.lists[0].id
  // Money and discount both reduce what is open: 980.50 + 19.50 = 1000, which leaves 4980. The
  // empty remark lets the receipt pass this time.
  const changed = { ...receipt, id: refused, money: '980.5', coupon_money: '19.5' }
  expect(await ask('receipt_edit', 'second', changed)).toMatchObject({ code: 1, data: { id: refused } })
  backOfficeDecides()
  expect(await ask(`receipt_info?id=${refused}`, 'sample')).toMatchObject({ data: { info: { status: 2 } } })
  expect(await ask('receipt_edit', 'second', changed)).toMatchObject({ code: 0 })
  expect(await sums()).toEqual(['980.50', '19.50', '4980.00'])
})

// The name 拒绝 has the application refused, and the same word as a remark has the agreement
// refused.
test("a refused application can be handed in again, a refused agreement can't be changed", async () => {
  const application = { ...me, username: '拒绝', number_code: '00320500' }
  expect(await ask('staff', 'sample', application)).toMatchObject({ code: 1 })
  expect(await ask('index', 'sample')).toMatchObject({ data: { info: { type: 1, status: 0 } } })
  backOfficeDecides()
  expect((await ask('staff', 'sample')).data.info).toMatchObject({
    status: 1,
    verify_reason: expect.stringContaining('重新申请'),
  })
  expect((await ask('index', 'sample')).data.info).toBeUndefined()
  expect(await ask('staff', 'sample', { ...application, username: '林小雨' })).toMatchObject({ code: 1 })
  backOfficeDecides()
  // Shows that the second application was accepted: the user may now open the teacher's list,
  // which is still empty.
  expect(await ask('staff_list', 'sample')).toMatchObject({ code: 1, data: { lists: null, more: 0 } })

  const id = await launched({ remark: '拒绝' })
  backOfficeDecides()
  expect((await ask(`info?id=${id}`, 'second')).data.info).toMatchObject({ status: 4, edit_status: 0 })
})

test('an identity number moves to another account only when the user asks for it', async () => {
  const hers = { ...me, username: '王晴', id_card: '320102199805201229' }
  // Status 0 reports that the number belongs to another account, and nothing has moved yet: the
  // other user still sees their agreement.
  expect(await ask('student', 'sample', hers)).toMatchObject({ code: 1, data: { status: 0 } })
  expect(await ask('student_list', 'candidate1')).toMatchObject({ data: { total: 1 } })
  expect(await ask('student', 'sample', { ...hers, type: 1 })).toMatchObject({ data: { status: 2 } })
  expect(await ask('student_list', 'candidate1')).toMatchObject({ code: 0 })
  // One agreement came with the identity number, the other is the sample agreement that was
  // waiting for this user's phone number.
  expect(await ask('student_list', 'sample')).toMatchObject({ data: { total: 2 } })
})

// Each row has one reason to fail. Agreement 513 is already signed, while 515 can still be edited
// by its teacher, so its rows fail because of a class from another subject, the notation 1e3, a
// first payment above the tuition, or the wrong user. Agreement 501 has a payment and 502 has
// none. Changing the order of the sample agreements changes what these ids stand for.
test.each([
  ['password', 'sample', { password: 'LC2028' }],
  ['staff', 'trial', { ...me, number_code: '00320500' }],
  ['staff', 'sample', { ...me, number_code: '320500' }],
  ['student', 'sample', { ...me, id_card: '3201022000010112' }],
  ['student', 'sample', { ...me, code: '000000' }],
  ['student', 'sample', { ...me, mobile: '13900139001' }],
  ['student_mobile', 'first', { mobile: '13700137001', sms_code: '123456' }],
  ['staff_list', 'first', {}],
  ['student_list', 'second', {}],
  ['launch', 'third', terms],
  ['launch_edit', 'second', { ...terms, id: 513, end_time: '2028-01-01' }],
  ['launch_edit', 'second', { ...terms, id: 515, end_time: '2028-01-01', classes_id: '1101,1201' }],
  ['launch_edit', 'second', { ...terms, id: 515, end_time: '2028-01-01', tuition: '1e3' }],
  ['launch_edit', 'second', { ...terms, id: 515, end_time: '2028-01-01', money: '6000' }],
  ['launch_edit', 'first', { ...terms, id: 515, end_time: '2028-01-01' }],
  ['sign', 'first', { base64: '' }],
  ['receipt_action', 'second', { id: 502, collect_type: '支票', collect_reason: '培训费', collect_money: 1 }],
  ['receipt_add', 'second', { contract_id: 501, money: '0', receipt_time: '2026-12-23' }],
  ['receipt_add', 'second', { contract_id: 501, money: '1', receipt_time: '2026-02-30' }],
  ['receipt_add', 'second', { contract_id: 502, money: '1', receipt_time: '2026-12-23' }],
])('the sample server refuses the request "%s" by the user "%s" with %o', async (path, name, fields) => {
  // The message must not be empty.
  expect(await ask(path, name, fields)).toMatchObject({ code: 0, msg: expect.stringMatching(/./) })
})
