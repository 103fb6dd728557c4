import { expect, test } from 'vitest'
import { createSampleServer } from './sampleServer'
import { sampleUser } from './users'

type Server = Awaited<ReturnType<typeof createSampleServer>>

async function ask(server: Server, path: string, fields?: object) {
  const response = await server.request(path, {
    method: fields ? 'POST' : 'GET',
    headers: { authorization: sampleUser.token, 'content-type': 'application/json' },
    body: fields && JSON.stringify(fields),
  })
  return response.json()
}

test('sends its numbers as text where told to', async () => {
  const path = '/mobile/free/index'
  const server = await createSampleServer()
  const plain = await ask(server, path)
  expect(plain).toMatchObject({ code: 1, data: { info: { mid: 10001 } } })

  await ask(server, '/__texts', { numbersAsText: true })
  const { code, ...texts } = await ask(server, path)
  expect(code).toBe(1)
  expect(texts.data.info.mid).toBe('10001')
  expect(JSON.stringify(texts)).not.toMatch(/[:[,]-?\d/)

  await ask(server, '/__texts', { codeAsText: true })
  expect(await ask(server, path)).toEqual({ ...plain, code: '1' })
})

test('a new server remembers nothing', async () => {
  const before = { ...sampleUser }
  const server = await createSampleServer()
  const first = await ask(server, '/mobile/sign/index')
  expect(await ask(server, '/mobile/sign/sign_action', {})).toMatchObject({ code: 1 })
  expect(await ask(server, '/mobile/sign/index')).not.toEqual(first)
  expect(await ask(await createSampleServer(), '/mobile/sign/index')).toEqual(first)
  expect(sampleUser).toEqual(before)
})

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
  ['detect/detect_action', { chapter_id: 20411, exams: [{ id: 1, answer: 'A,B' }] }],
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
])('refuses what makes no sense: %s %j', async (path, fields) => {
  expect(await ask(await createSampleServer(), `/mobile/${path}`, fields)).toMatchObject({
    code: 0,
    data: null,
  })
})

test('a day of practice tells the same story everywhere', async () => {
  const server = await createSampleServer()
  const get = async (path: string) => (await ask(server, `/mobile/${path}`)).data
  const before = await get('home/every')
  // The second set of the day ends in a multiple choice, whose taps may come in any order.
  for (const rate of [90, 100]) {
    const { info, lists } = await get('every/index?type=0')
    expect(await get('every/index?type=0')).toEqual({ info, lists })
    const exams = lists.map(({ id, answer }: { id: number; answer: string }, i: number) => ({
      id,
      answer: i === 9 && rate < 100 ? '' : answer.split(',').reverse().join(),
    }))
    const { data } = await ask(server, '/mobile/every/submit_action', { ...info, right_num: 9, exams })
    expect((await get(`every/fruit?id=${data.id}`)).info).toMatchObject({ day: info.day, correct_rate: rate })
    const wrong = (await get(`every/parse?id=${data.id}`)).lists.filter(
      (question: { answer: string; check_answer: string }) => question.answer !== question.check_answer,
    )
    expect(wrong).toHaveLength((100 - rate) / 10)
  }
  expect(await get('every/basic')).toMatchObject({ status: 2 })
  const after = await get('home/every')
  expect(after.info.done_day - before.info.done_day).toBe(1)
  expect(after.info.done_num - before.info.done_num).toBe(19)
})
