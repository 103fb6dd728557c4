/*
 * Checks the sample server from outside, by sending it requests in the same process and comparing
 * the JSON that comes back. `ask` carries nearly all of this traffic; `join` builds on it to sign
 * up a fresh user where the sample user already owns too much. Every test creates its own server,
 * because requests change data that lives in shared modules, `sampleUser` and `newUser` included.
 * Within a test the order of requests matters: a figure is read first, then something is sent, and
 * then the figure is read again.
 */
import { expect, test, vi } from 'vitest'
import { courses } from './data/courses'
import { createSampleServer } from './sampleServer'
import { newUser, sampleUser } from './users'

type Server = Awaited<ReturnType<typeof createSampleServer>>

/**
 * Sends one request and returns the parsed answer. `fields` decides the method: without it the
 * request is a GET, and even an empty object makes it a POST. An omitted or undefined `token`
 * means the sample user, while an empty string stays empty and so asks as a guest. The HTTP status
 * isn't looked at, so callers recognise a refusal by `code`.
 */
async function ask(server: Server, path: string, fields?: object, token = sampleUser.token) {
  const response = await server.request(path, {
    method: fields ? 'POST' : 'GET',
    headers: { authorization: token, 'content-type': 'application/json' },
    body: fields && JSON.stringify(fields),
  })
  // Throws if the answer isn't JSON, so drawings and web pages can't be fetched with `ask`.
  return response.json()
}

test('with `numbersAsText`, the server sends its numbers as text', async () => {
  const path = '/mobile/free/index'
  const plain = await ask(await createSampleServer(), path)
  expect(plain).toMatchObject({ code: 1, data: { info: { mid: 10001 } } })

  // `code` is taken out before the check, because it remains a number even with this option.
  const { code, ...texts } = await ask(await createSampleServer({ numbersAsText: true }), path)
  expect(code).toBe(1)
  expect(texts.data.info.mid).toBe('10001')
  // In JSON, a bare number follows directly on a colon, a bracket or a comma. `"mid":10001` would
  // match, `"mid":"10001"` doesn't, because a quotation mark comes first. A text with a time like
  // "12:30" would match as well, so the answer of this path must not contain one.
  expect(JSON.stringify(texts)).not.toMatch(/[:[,]-?\d/)
})

test('a new sample server starts with the original data, whatever was sent to an earlier one', async () => {
  // A copy, because comparing `sampleUser` with itself at the end would prove nothing.
  const before = { ...sampleUser }
  const server = await createSampleServer()
  const first = await ask(server, '/mobile/sign/index')
  expect(await ask(server, '/mobile/sign/sign_action', {})).toMatchObject({ code: 1 })
  // Makes sure that signing in for the day really changed the page. Otherwise the next comparison
  // would hold even if nothing were reset.
  expect(await ask(server, '/mobile/sign/index')).not.toEqual(first)
  expect(await ask(await createSampleServer(), '/mobile/sign/index')).toEqual(first)
  expect(sampleUser).toEqual(before)
})

// Each row is a path below `/mobile/` with the fields to send. Several rows repeat a path with
// other fields, so that a failure points to one particular check. A refusal must not depend on the
// rows before it, which is why every row gets a new server.
test.each([
  ['cache/practice_del', { chapter_id: 0 }],
  ['cache/practice', { chapter_id: 1002, exam_id: 1, answer: 'A' }],
  ['exam/exam_action', { chapter_id: 1001, exams: [{ id: 1, answer: 'A,A' }] }],
  ['exam/exam_action', { chapter_id: 1001, exams: [{ id: 1, answer: 'A,B' }] }],
  ['record/wrong_action', { id: 1_000_007, answer: 'A,B,A,B', status: 1 }],
  ['record/wrong_del', { id: 7 }],
  ['talk/comment_action', { exam_id: 7, content: ' ' }],
  ['talk/exam_collect', { exam_id: 0 }],
  ['course/video_info', { chapter_id: 1 }],
  ['course/video_info', { chapter_id: 20205 }],
  ['course/video_study', { id: 20111, seconds: 500 }],
  ['talk/heart_action', { chapter_id: 20205, content: '好' }],
  ['examination/middle', { tid: 99, type: 11 }],
  ['examination/exam', { id: 701, gid: 99 }],
  ['examination/middle_exam', { id: 99, tid: 31 }],
  ['examination/exam_result', { exam_id: 99, gid: 21 }],
  ['examination/parse', { id: 9701 }],
  ['simulation/personal_action', { username: '林一' }],
  ['detect/detect_action', { chapter_id: 20411, exams: [{ id: 22, answer: 'A,B' }] }],
  ['every/index', { date: '2999-01-01' }],
  ['every/index', { date: '2020-01-01' }],
  ['every/fruit', { id: 99 }],
  ['every/box_action', { id: 1 }],
  ['every/box_action', { id: 3 }],
  ['every/plan_action', { ids: '' }],
  ['group/remind', {}],
  ['group/edit', { name: '新小组', signature: '' }],
  ['material/share', { id: 804 }],
  ['material/read_action', { id: 802 }],
  ['material/payment_action', { id: 801, pay_type: 1 }],
  ['material/payment_action', { id: 814, pay_type: 1 }],
  ['product/payment_action', { id: 500, address_id: 1 }],
  ['product/payment_action', { id: 504 }],
  ['product/payment_action', { id: 504, address_id: 99 }],
  ['product/payment_action', { id: 504, address_id: 2, coin_num: 19 }],
  ['product/payment_action', { id: 505, address_id: 1 }],
  ['product/payment_action', { id: 506, address_id: 1 }],
  ['product/payment_action', { id: 501, spec_id: 5014, address_id: 1 }],
  ['product/payment_action', { id: 4, num: '', address_id: 1 }],
  ['product/order_pay', { order_id: 90_002, pay_type: 1 }],
  ['invite/receive_action', { id: 41, object_type: 2, object_id: 501, spec_id: 5021, address_id: 1 }],
  ['invite/receive_action', { id: 41, object_type: 2, object_id: 501, spec_id: 5011, address_id: 99 }],
  ['invite/receive_action', { id: 41, object_type: 2, object_id: 504, spec_id: 0, address_id: 1 }],
  ['invite/receive_action', { id: 42, object_type: 1, object_id: 302, spec_id: 0, address_id: '' }],
  ['gift/fresh_action', { id: 65, spec_id: 0, address_id: 0 }],
  ['free/receive_action', { id: 902 }],
])('refuses what makes no sense: %s %j', async (path, fields) => {
  // This is what `refuse` returns with its default code. An answer with another code, such as the
  // 3 of an unknown WeChat user, would fail here.
  expect(await ask(await createSampleServer(), `/mobile/${path}`, fields)).toMatchObject({
    code: 0,
    data: null,
  })
})

test('a day of practice shows the same figures on all pages', async () => {
  const server = await createSampleServer()
  const get = async (path: string) => (await ask(server, `/mobile/${path}`)).data
  const before = await get('home/every')
  // A day has three sets of questions. The second set ends with a multiple choice question. Its options are sent in
  // reverse order, which has to count as right, too.
  for (const [turn, isPoor] of [true, false, false].entries()) {
    const { info, lists } = await get('every/index?type=0')
    // Asking again before submitting must return the same set. Otherwise a reload would swap the
    // questions under the user.
    expect(await get('every/index?type=0')).toEqual({ info, lists })
    // In the poor set, the question at index 8 gets a wrong answer and the one at index 9 an empty
    // one. All other answers are right, but with their options reversed, so "A,B" is sent as
    // "B,A".
    const exams = lists.map(({ id, answer }: { id: number; answer: string }, i: number) => ({
      id,
      // In the first set, one question is answered wrongly, and the last one is left unanswered.
      answer:
        isPoor && i > 7 ? (i === 9 ? '' : answer === 'A' ? 'B' : 'A') : answer.split(',').reverse().join(),
    }))
    // `info` goes back as it came, since it tells the server which set is being handed in. The
    // `right_num` of 9 fits neither expected rate: the server has to count for itself. In the
    // first set, 8 of 9 answered questions are right, which gives 89 percent; the unanswered one
    // is left out of the rate.
    const { data } = await ask(server, '/mobile/every/submit_action', { ...info, right_num: 9, exams })
    expect((await get(`every/fruit?id=${data.id}`)).info).toMatchObject({
      day: info.day,
      correct_rate: isPoor ? 89 : 100,
    })
    // Compares the texts as they are. Reversed answers therefore pass only if the server reports
    // them in the same order as the solution.
    const wrong = (await get(`every/parse?id=${data.id}`)).lists.filter(
      (question: { answer: string; check_answer: string }) => question.answer !== question.check_answer,
    )
    // The question left unanswered is listed here along with the wrong one, although it doesn't
    // lower the rate.
    expect(wrong).toHaveLength(isPoor ? 2 : 0)
    // When all three sets are done, `id` is the number of the last set's result.
    expect(await get('every/basic')).toEqual(turn < 2 ? { status: 2, id: 0 } : { status: 3, id: data.id })
  }
  const after = await get('home/every')
  // Three sets on one day still make one day.
  expect(after.info.done_day - before.info.done_day).toBe(1)
  // 9 + 10 + 10 answers: the unanswered question of the first set isn't counted.
  expect(after.info.done_num - before.info.done_num).toBe(29)
})

test('a practice that was begun before midnight counts for the day on which it began', async () => {
  // Only `Date` is faked, so real timers keep running while the requests are awaited. The offset
  // in the time fixes the moment, whatever time zone the tests run in.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-03-06T23:58:00+08:00') })
  const server = await createSampleServer()
  const get = async (path: string) => (await ask(server, `/mobile/${path}`)).data
  const { info, lists } = await get('every/index?type=0')
  vi.setSystemTime(new Date('2027-03-07T00:04:00+08:00'))
  // The questions are sent back whole, with their solutions as the answers. The day travels in
  // `info`, so the server can still tell that the set belongs to the 6th although its clock shows
  // the 7th.
  await ask(server, '/mobile/every/submit_action', { ...info, exams: lists })
  const marks = (await get('every/calendar?year=2027&month=03')).lists
  expect([marks.includes('2027-03-06'), marks.includes('2027-03-07')]).toEqual([true, false])
  // The new day is untouched: status 1 here, where a finished set of the current day would give 2.
  expect(await get('every/basic')).toMatchObject({ status: 1 })
})

test('all pages show the same number of answers, and a daily set counts even with questions left out', async () => {
  const server = await createSampleServer()
  const newcomer = async (path: string, fields?: object) =>
    (await ask(server, `/mobile/${path}`, fields, newUser.token)).data
  // A phone number and then a subject have to be stored first, because paths registered with
  // `answer` are by default open only to users who have both.
  await newcomer('authorize/mobile', { mobile: '13700000001', code: '123456' })
  await newcomer('index/basic_action', { id: 11 })
  // Collects the number of answers from three pages, which must agree at any moment.
  const told = async () => [
    (await newcomer('home/every')).info.done_num,
    (await newcomer('center/main')).info.today_num,
    (await newcomer('message/exam_report')).info.done_num,
  ]

  const { info, lists } = await newcomer('every/index?type=0')
  // Answers the first question only; the others are sent with an empty answer.
  const exams = lists.map(({ id, answer }: { id: number; answer: string }, i: number) => ({
    id,
    answer: i ? '' : answer,
  }))
  await newcomer('every/submit_action', { ...info, exams })
  expect(await told()).toEqual([1, 1, 1])
  // The set counts as done with a single answer, while the pages above count just that answer.
  expect(await newcomer('every/basic')).toMatchObject({ status: 2 })
  // Read from the imported object, which the server changes directly because it runs in the same
  // process.
  expect(newUser.points).toBe(20)

  // An answer outside the daily sets has to raise all three figures, too, the one on the daily
  // practice page included.
  await newcomer('exam/exam_action', { chapter_id: 5001, exams: [{ id: 22, answer: 'D' }] })
  expect(await told()).toEqual([2, 2, 2])
})

test('a half-done set shows the same figures on its result, in its bank and in the records', async () => {
  const server = await createSampleServer()
  const get = async (path: string, fields?: object) => (await ask(server, `/mobile/${path}`, fields)).data
  const place = { course_id: 102, chapter_id: 2001 }
  const [first, second] = (await get('exam/exams?chapter_id=2001')).lists
  // One right and one wrong answer, so every rate below must be 50.
  const exams = [
    { id: first.id, answer: first.answer },
    { id: second.id, answer: second.answer === 'A' ? 'B' : 'A' },
  ]
  const { practise_id } = await get('exam/practise_action', { ...place, exams })
  const { info, lists } = await get(`exam/practise_fruit?practise_id=${practise_id}`)
  expect(info).toMatchObject({ correct_rate: 50 })
  expect(lists).toMatchObject([{ total_num: 2, correct_num: 1, error_num: 1 }])
  // The same two answers are now handed in as an exam, after they were handed in as practice.
  const { exam_id } = await get('exam/exam_action', { ...place, exams })
  const exam = await get(`exam/exam_fruit?exam_id=${exam_id}`)
  expect(exam.info).toMatchObject({ correct_rate: 50 })
  expect(exam.lists[0]).toMatchObject({ correct_num: 1, error_num: 1 })
  // `toMatchObject` also compares the length of a list, so the question answered rightly must be
  // absent.
  expect((await get(`exam/wrong_exams?exam_id=${exam_id}`)).lists).toMatchObject([{ id: second.id }])
  const bank = await get('course/chapter_child?course_id=102&chapter_id=2901')
  // `exercise_num` is 2 and not 4: a question that was answered both in practice and in an exam
  // counts once.
  expect(bank.lists[0]).toMatchObject({ id: 2001, exercise_num: 2, exercise_rate: 50 })

  const collected = async () => (await get('record/collect')).lists.map(({ id }: { id: number }) => id)
  // Checked beforehand, so that the course can only have come onto the list through the request
  // that follows.
  expect(await collected()).not.toContain(102)
  await get('talk/exam_collect', { ...place, exam_id: first.id })
  expect(await collected()).toContain(102)
})

test('the saved answers of a sample exam match the progress that its question bank shows', async () => {
  const server = await createSampleServer()
  const get = async (path: string) => (await ask(server, `/mobile/${path}`)).data
  const banks = (await get('course/chapter?id=101')).lists
  const { done_num, done_rate } = banks.find(({ id }: { id: number }) => id === 1002)
  // `kept` maps the id of a question to the saved answer.
  const { lists: kept } = await get('cache/examination?chapter_id=1002')
  const { lists } = await get('exam/exams?chapter_id=1002')
  const right = lists.filter(({ id, answer }: { id: number; answer: string }) => kept[id] === answer)
  // All questions of this bank count as done, and the rate is the share of saved answers that
  // equal the solution. The comparison allows no rounding, so the sample data have to agree
  // exactly.
  expect([done_num, done_rate]).toEqual([lists.length, (100 * right.length) / lists.length])
})

test('the promoter centres of the phone app and the web edition can be open at once', async () => {
  const server = await createSampleServer()
  // Builds the request by hand, because `ask` can't send a referer, and the referer is what tells
  // the two promoter centres apart.
  const listing = async (page: string, type: number) => {
    const request = new Request(`http://localhost/mobile/commission/listing?page=1&type=${type}`, {
      headers: { authorization: sampleUser.token },
    })
    request.headers.set('referer', `http://localhost${page}`)
    return (await (await server.fetch(request)).json()).data.lists[0]
  }
  // What types 1 and 2 list depends on an earlier request from the same page: after type 4, type 2
  // lists orders, but after type 0 it lists friends, as the test about inviting newcomers shows.
  // The two pages take turns here. If the server kept one state for both, the type 0 of `/app/`
  // would change what `/` gets for type 2.
  await listing('/', 4)
  await listing('/app/', 0)
  expect(await listing('/', 2)).toHaveProperty('order_no')
  expect(await listing('/app/', 1)).toHaveProperty('order_no')
})

test('users see what others write, and are told of answers, likes and new followers', async () => {
  const server = await createSampleServer()
  const other = (path: string, fields?: object) => ask(server, path, fields, 'second-user')
  // Reads the number of unread messages in one channel. `Number` matters for the sum at the end:
  // if the number came as text, adding 1 would append a digit.
  const unread = async (name: string) => {
    const { data } = await ask(server, '/mobile/message/index')
    return Number(data.lists.find((channel: { name: string }) => channel.name === name).num)
  }
  const channels = ['问答助手', '获赞', '我的粉丝']
  // Taken before anything is sent, in the order of `channels`.
  const before = await Promise.all(channels.map(unread))

  await ask(server, '/mobile/message/question_action', { content: '夜班后怎么复习？' })
  const { data: questions } = await other('/mobile/message/question?page=1')
  const { id } = questions.lists[0]
  // The asker answers the own question first, then the other user does. Only the second answer may
  // raise the unread number, which is why the last check expects one more and not two.
  await ask(server, '/mobile/talk/question_action', { id, content: '先睡觉' })
  await other('/mobile/talk/question_action', { id, content: '同意' })
  const answers = `/mobile/talk/question?id=${id}&type=2&page=1`
  // The newest answer comes first, so the sample user's own one, written earlier, is the last.
  const [own] = (await other(answers)).data.lists.slice(-1)
  await other('/mobile/talk/like_action', { id: own.id, type: 3 })
  await other('/mobile/center/follow_action', { member_id: sampleUser.id })

  expect((await ask(server, answers)).data.lists).toMatchObject([
    { content: '同意', nickname: '阿美', like_num: 0 },
    { content: '先睡觉', like_num: 1, like_status: 0 },
  ])
  // `like_num` is the same for everybody, but `like_status` belongs to the reader: 1 for the user
  // who gave the like, 0 for the author above.
  expect((await other(answers)).data.lists[1]).toMatchObject({ like_num: 1, like_status: 1 })
  expect(await Promise.all(channels.map(unread))).toEqual(before.map(num => num + 1))
})

test('earned points, courses and coupons appear on the pages where users look for them', async () => {
  const server = await createSampleServer()
  // Keeps the number itself, since `sampleUser.points` changes with the requests below.
  const { points } = sampleUser
  for (const path of [
    'base/subscribe',
    'base/subscribe',
    'base/share_action',
    'base/share_action',
    'search/search_list?keyword=a',
    'search/search_list?keyword=b',
  ])
    await ask(server, `/mobile/${path}`)
  const { info, lists } = (await ask(server, '/mobile/sign/index')).data
  // Each kind of request was sent twice but earns points once, even with two different search
  // words. The sum rises by 70, not by 140, and three of the six tasks are marked as done.
  expect(info.score).toBe(points + 50 + 10 + 10)
  expect(lists.map(({ status }: { status: number }) => status)).toEqual([1, 0, 1, 0, 1, 0])

  await ask(server, '/act/fall/exchange', { id: 1, course_id: 222 })
  await ask(server, '/mobile/free/receive_action', { id: 906 })
  const { data: order } = await ask(server, '/act/summer/ms_action', { id: 9518 })
  // An order with a `prepay` counts as paid only after this report. Without it, the course
  // wouldn't reach the study tab.
  await ask(server, '/mobile/payment/report', { prepay: order.prepay })
  // The high limit keeps the courses on one page; `pageOf` would cut after ten by default.
  const studies = JSON.stringify(await ask(server, '/mobile/study/studies?type=1&limit=50'))
  expect(studies).toContain('护理管理与伦理 精讲课')
  expect(studies, 'is in the class, too').toContain('泌尿系统疾病护理 精讲课')
  expect(studies).toContain('护士资格 考点速记冲刺课')

  await ask(server, '/act/women/coupon', {})
  expect(JSON.stringify(await ask(server, '/mobile/coupon/index?type=0'))).toContain('女神节专享券')
})

// The third column names the exact fields of `data` in alphabetical order, because the test sorts
// them before comparing. An additional field fails the test just as a missing one does.
test.each([
  ['mobile/course/payment_action', { id: 202, pay_type: 1 }, 'order_id prepay type'],
  ['mobile/course/payment_action', { id: 202, pay_type: 2 }, 'order_id type'],
  ['mobile/product/payment_action', { id: 501, address_id: 1 }, 'order_id type'],
  ['mobile/course/single_action', { id: 202, chapter_id: 20203 }, 'prepay'],
  ['mobile/card/card_action', { id: 3, pay_type: 3 }, 'prepay'],
  ['mobile/card/card_action', { id: 3, pay_type: 2 }, 'type'],
  ['act/summer/ms_action', { id: 9518 }, 'prepay'],
])('a purchase by %s with %j is answered with only the fields %s', async (path, fields, told) => {
  const { data } = await ask(await createSampleServer(), `/${path}`, fields)
  expect(Object.keys(data).sort().join(' ')).toBe(told)
})

test.each([
  ['course', { id: 202, pay_type: 1 }, { pay_amount: expect.any(String), order_no: expect.any(String) }],
  ['product', { id: 501, address_id: 1 }, { er_code: expect.any(String) }],
])('%s/pay_success shows the record of an unpaid order, too', async (shop, fields, info) => {
  const server = await createSampleServer()
  const { order_id } = (await ask(server, `/mobile/${shop}/payment_action`, fields)).data
  const record = (id: number) => ask(server, `/mobile/${shop}/pay_success?order_id=${id}`)
  expect(await record(order_id)).toMatchObject({ code: 1, data: { info } })
  // Right after the purchase on a new server, the next id belongs to no order, so the refusal
  // shows that the record is looked up by its id.
  expect(await record(order_id + 1)).toMatchObject({ code: 0 })
})

test("what an unpaid order deducts can't be spent again, and comes back when the order expires", async () => {
  // `setTimeout` has to be faked along with `Date`, and before the order is placed, so that the
  // test can trigger the expiry without waiting.
  vi.useFakeTimers({ toFake: ['setTimeout', 'Date'] })
  const server = await createSampleServer()
  const { points, balance } = sampleUser
  await ask(server, '/mobile/coupon/receive_action', { id: 4 })
  const order = { id: 501, address_id: 2, type: 1, coin_num: 10 }
  // Asks what the same purchase would cost now. The answer shows which reductions are still free
  // to use.
  const price = async () => (await ask(server, '/mobile/product/payment?id=501&address_id=2')).data.info
  expect(await price()).toMatchObject({
    final_price: '32.90',
    deduction_price: '8.60',
    member_money: '120.50',
  })
  const { data: first } = await ask(server, '/mobile/product/payment_action', order)
  expect(first.type).toBe(1)
  const paying = `/mobile/product/order_pay`
  const { data } = await ask(server, `${paying}?order_id=${first.order_id}`)
  // 32.90 less the deduction of 8.60 and less the 10 from the balance leaves 14.30 to pay.
  expect(data.info).toMatchObject({ pay_amount: '14.30', pay_status: 0 })
  // While the first order is open, the price is 5.00 higher, the deduction is gone and the balance
  // is 10 lower, so a second order can't use any of it again.
  expect(await price()).toMatchObject({
    final_price: '37.90',
    deduction_price: '0.00',
    member_money: '110.50',
  })

  // 1,800,000 milliseconds are 30 minutes, after which an unpaid order expires.
  vi.advanceTimersByTime(1_800_000)
  expect(await price()).toMatchObject({ final_price: '32.90' })
  expect(sampleUser).toMatchObject({ points, balance })
  const late = { order_id: first.order_id, pay_type: 2 }
  // An expired order can't be paid any more. Its deductions have already been returned, so they
  // would otherwise be free.
  expect(await ask(server, paying, late)).toMatchObject({ code: 0 })

  const { data: second } = await ask(server, '/mobile/product/payment_action', order)
  const inTime = { order_id: second.order_id, pay_type: 2 }
  expect(await ask(server, paying, inTime)).toMatchObject({ code: 1 })
  // Paying the same order twice is refused, so the coins are taken once.
  expect(await ask(server, paying, inTime)).toMatchObject({ code: 0 })
  // Lets the expiry time pass for the paid order, too. Nothing may be given back this time: the
  // points stay at 0, the balance stays 10 lower, and the coins stay 14.30 below the initial 300.
  vi.advanceTimersByTime(1_800_000)
  expect(sampleUser).toMatchObject({ points: 0, balance: balance - 10, coins: 300 - 14.3 })
})

test('too long requests are refused; "constructor", a name that every object has, is no id or password', async () => {
  const server = await createSampleServer()
  const tooLong = { content: 'x'.repeat(10_000_000) }
  expect(await ask(server, '/mobile/talk/question_action', tooLong)).toMatchObject({ code: 0 })
  expect(await ask(server, '/__log')).toEqual([])
  // In a plain object, looking up this word finds an inherited function instead of nothing, which
  // a simple check for presence would take for an entry.
  expect(await ask(server, '/mobile/contract/password', { password: 'constructor' })).toMatchObject({
    code: 0,
  })
  expect(await ask(server, '/mobile/scene/principal', { id: 'constructor' })).toMatchObject({ code: 0 })
  // Shows that the path does accept a right password, so the refusal above isn't its answer to
  // everything.
  expect(await ask(server, '/mobile/contract/password', { password: 'LC2027' })).toMatchObject({ code: 1 })
})

/** Signs up a new user with a phone number and a subject. Returns what the app stores of this user, like the token. */
async function join(server: Server, mobile: string, invite_id = 0) {
  // Signing up takes two requests, both as a guest. The first returns a `lid`, and the second has
  // to send it back so that the phone number is joined to the same WeChat user.
  const { data } = await ask(server, '/mobile/authorize/wechat', { code: 'newcomer' }, '')
  const fields = { lid: data.info.lid, mobile, code: '123456', basic_type: 11, invite_id }
  return (await ask(server, '/mobile/authorize/wechat_mobile', fields, '')).data.info
}

test('a new member can study all that the membership page lists, and finds it in the study tab', async () => {
  const server = await createSampleServer()
  const { token } = await join(server, '13700000001')
  const get = async (path: string) => (await ask(server, `/mobile/${path}`, undefined, token)).data
  const { info, exams, videos } = await get('card/index?sid=')
  // Puts the `buy_status` of a course and the `lock_status` of its chapters into one list, since 1
  // means open in both. Before the purchase the list must contain no 1, and afterwards no 0.
  const locks = async (id: number) => {
    const { info, lists } = await get(`course/chapter?id=${id}`)
    return [info.buy_status, ...lists.map(({ lock_status }: { lock_status: number }) => lock_status)]
  }
  expect(await locks(exams[0].id)).not.toContain(1)

  const order = await ask(server, '/mobile/card/card_action', { id: 3, pay_type: 1 }, token)
  await ask(server, '/mobile/payment/report', { prepay: order.data.prepay })
  const { lists } = await get('study/studies?type=1&limit=50')
  let questions = 0
  for (const { id, exam_num } of exams) {
    expect(await locks(id)).not.toContain(0)
    expect(lists).toContainEqual(expect.objectContaining({ course_id: id, buy_status: 1, exam_num }))
    questions += exam_num
  }
  // The total on the membership page must equal the sum over its courses.
  expect(questions).toBe(info.exam_num)
  expect((await get('exam/exams?chapter_id=4001')).lists.length).toBeGreaterThan(5)

  let lessons = 0
  for (const { id } of videos) {
    const { lists } = (await get(`card/course?id=${id}`)) as { lists: { items: { id: number }[] }[] }
    for (const { items } of lists)
      for (const lesson of items) if (await get(`course/video_info?chapter_id=${lesson.id}`)) lessons++
  }
  // One lesson has no video yet.
  expect(lessons).toBe(info.video_num - 1)
  // `course_num` counts likes here: a user who has written nothing has none.
  expect(await get('home/center')).toMatchObject({ info: { vip_level: 1, course_num: 0 } })
})

test('users who have bought nothing can try a part of each course', async () => {
  const server = await createSampleServer()
  const { token } = await join(server, '13700000001')
  /**
   * Returns the first item of a list that can be tried without paying, 'none' if the list has no such item, or null if
   * the server refuses the request.
   */
  const firstOf = async (path: string) => {
    const { data } = await ask(server, `/mobile/${path}`, undefined, token)
    // A refusal has null as `data`, and `&&` passes it on. A missing list and a list without a
    // free item both become 'none'.
    return data && (data.lists?.find((one: any) => one.try_num) ?? 'none')
  }
  const videos = ['course/chapter_video', 'course/chapter_video_child']
  const books = ['ebook/chapter', 'ebook/chapter_second']
  const closed = []
  for (const { id, type, title } of courses) {
    // Types 3 and 4 have video chapters and type 7 has book chapters. Every other type falls back
    // to the paths for questions.
    const [top, below] = { 3: videos, 4: videos, 7: books }[type] ?? [
      'course/chapter',
      'course/chapter_child',
    ]
    // If the server refused the chapters, `chapter` would be null and reading its id below would
    // throw, which fails the test. With 'none' the id is merely undefined, and the course is noted
    // as closed once.
    const chapter = await firstOf(`${top}?id=${id}`)
    const part = await firstOf(`${below}?course_id=${id}&chapter_id=${chapter.id}`)
    if ([chapter, part].includes('none')) closed.push(title)
  }
  expect(closed).toEqual(['2028护士资格考试 新大纲题库（更新中）'])
})

test('the study tab lists courses that were only begun, and links to the Q&A page after a first question', async () => {
  const server = await createSampleServer()
  const { token } = await join(server, '13700000001')
  const send = (path: string, fields?: object) => ask(server, `/mobile/${path}`, fields, token)
  const asked = async () => (await send('study/index')).data.info.doubt_status
  expect(await asked()).toBe(0)
  await send('doubt/question', { exam_id: 2, question: '为什么？' })
  expect(await asked()).toBe(1)

  const [question] = (await send('exam/exams?chapter_id=3001')).data.lists
  // No course is sent, only a chapter. The server has to find out that it belongs to course 103,
  // which the list below expects.
  await send('exam/practise_action', { chapter_id: 3001, exams: [{ id: question.id, answer: 'A' }] })
  // Buys a single chapter. The course then appears in the study tab, but its `buy_status` stays 0
  // because the whole course isn't bought.
  const { data } = await send('course/single_action', { id: 202, chapter_id: 20203 })
  await send('payment/report', { prepay: data.prepay })
  const { lists } = (await send('study/studies?type=1')).data
  expect(lists).toMatchObject([
    { course_id: 103, buy_status: 0, exercise_num: 1 },
    { course_id: 202, buy_status: 0 },
  ])
})

test('each newcomer is a new user, so that one can invite the next', async () => {
  const server = await createSampleServer()
  const first = await join(server, '13700000001')
  // `join` sends the same WeChat code both times, so the server must not treat the second newcomer
  // as the first one returning.
  const second = await join(server, '13700000002', first.id)
  expect(second.id).not.toBe(first.id)
  expect((await ask(server, '/mobile/gift/logs', undefined, first.token)).data.lists).toEqual([
    { avatar: second.avatar, nickname: second.nickname },
  ])
  // This answer isn't needed, but the request is: it makes type 2 below list friends instead of
  // orders.
  await ask(server, '/mobile/commission/listing?type=0&page=1', undefined, first.token)
  const friends = await ask(server, '/mobile/commission/listing?type=2&page=1', undefined, first.token)
  expect(friends.data).toMatchObject({ total_num: 1, lists: [{ nickname: second.nickname }] })
})

test('an account can be moved to another WeChat user, unless that user already has an account', async () => {
  const server = await createSampleServer()
  const change = (code: string) => ask(server, '/mobile/mine/change_wx', { code })
  expect(await change('new-user')).toMatchObject({ code: 0 })
  // The account keeps its id; only the WeChat user that it belongs to changes.
  expect(await change('newcomer')).toMatchObject({ code: 1, data: { info: { id: sampleUser.id } } })
  const left = await ask(server, '/mobile/authorize/wechat', { code: 'sample-user' }, '')
  expect(left, 'the old one is free').toMatchObject({ code: 3 })
})

test('answers count only for their own exam subject, on the home tab and in the list of subjects', async () => {
  const server = await createSampleServer()
  const get = async (path: string) => (await ask(server, `/mobile/${path}`)).data
  // Flattens the groups of subjects into pairs of id and number of answers, which fit directly
  // into a `Map`.
  const counts = async (): Promise<[id: number, done: number][]> =>
    (await get('index/basic_list')).lists.flatMap(({ children }: any) =>
      children.map(({ id, done_num }: any) => [id, done_num]),
    )
  const before = new Map(await counts())
  await ask(server, '/mobile/exam/exam_action', { chapter_id: 5001, exams: [{ id: 22, answer: 'D' }] })
  // The numbers are read once, before the loop switches subjects. Only subject 11 may have gained
  // an answer, and the home tab must show the same number once that subject is chosen.
  for (const [id, done] of await counts()) {
    await ask(server, '/mobile/index/basic_action', { id })
    expect(done).toBe(before.get(id)! + (id === 11 ? 1 : 0))
    expect((await get('index/index')).info.done_num).toBe(done)
  }
})

test.each([
  ['course/info', 'talk/evaluation', [101, 105, 1052, 203]],
  ['product/info', 'talk/goods_evaluation', [501, 503, 5031]],
  ['integral/info', 'talk/goods_evaluation', [801]],
])('%s and %s count the same reviews', async (sale, reviews, ids) => {
  const server = await createSampleServer()
  for (const id of ids) {
    const { info } = (await ask(server, `/mobile/${sale}?id=${id}`)).data
    // The id is given as the message, because one test goes through several ids and a failure
    // should name the one concerned.
    expect((await ask(server, `/mobile/${reviews}?id=${id}`)).data.total, `${id}`).toBe(info.evaluation_num)
  }
})

test.each([
  'gift/index',
  'gift/gifts',
  'free/index',
  'act/year/index',
  'act/year/books',
  'act/wed/index',
  'act/thanks/index',
])("the countdown of %s doesn't start again at each request", async path => {
  // With `Date` faked, the clock stands still between requests, so the difference below can be
  // compared to the exact millisecond.
  vi.useFakeTimers({ toFake: ['Date'] })
  const server = await createSampleServer()
  const left = async () => {
    const text = JSON.stringify(await ask(server, path.startsWith('act/') ? `/${path}` : `/mobile/${path}`))
    // The pages name their countdown differently, and the optional quotation mark also accepts
    // numbers sent as text. `less_time` is in seconds, so 90 becomes 90,000 to compare with the
    // others.
    const [, name, time] = text.match(/"(millisecond|max_time|less_time)":"?(\d+)/) ?? []
    return Number(time) * (name === 'less_time' ? 1000 : 1)
  }
  const first = await left()
  vi.setSystemTime(Date.now() + 60_000)
  // One minute later, exactly one minute less must be left. A countdown computed afresh from each
  // request would show the first value again.
  expect(await left()).toBe(first - 60_000)
})
