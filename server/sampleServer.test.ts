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
  ['detect/detect_action', { chapter_id: 20411, exams: [{ id: 1, answer: 'A,B' }] }],
])('refuses what makes no sense: %s %j', async (path, fields) => {
  expect(await ask(await createSampleServer(), `/mobile/${path}`, fields)).toMatchObject({
    code: 0,
    data: null,
  })
})
