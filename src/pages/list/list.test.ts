/*
 * Plays a teacher who uploads a QR code picture with a name, and checks what is sent and what the
 * page shows afterwards. Both tests go through `open`, whose upload succeeds unless a test
 * overrides it, and count the POST requests to `teacher/index`, because the same path also serves
 * the stored record.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { openPage } from '../../../tests/openPage'

// The first test fakes the clock, which would otherwise stay faked for the next one.
afterEach(() => vi.useRealTimers())

const uploaded = '/files/uploaded/1.png'
const link = 'https://example.test/#/pages/subscribe/subscribe2?tid=5'
const saved = { tid: '5', img: uploaded, nickname: '陈老师', url: link }

vi.mock('@/modules/pictures/shrink', () => ({ shrink: async (file: File) => file }))

const open = (answers: Record<string, unknown>) =>
  openPage('/pages/list/list', { edition: 'web', answers: { 'base/upload': { url: uploaded }, ...answers } })

test('a new teacher saves a picture and a name, and the server’s answer doesn’t overwrite a name typed after that', async () => {
  vi.useFakeTimers()
  let record: unknown = []
  let upload: unknown = 'offline'
  let reply: unknown = { code: 0, msg: '昵称已存在' }
  // The functions read `record`, `upload` and `reply` when a request comes in, so assigning to
  // these variables changes the server between two taps.
  const page = await open({
    'teacher/index': ({ method }: { method: string }) => (method === 'POST' ? reply : record),
    'base/upload': () => upload,
  })
  const posts = () => page.sent('teacher/index').filter(({ method }) => method === 'POST')
  await page.tap('确定')
  expect(page.toast()).toBe('请上传二维码')
  await page.pick()
  // A name of nothing but spaces counts as missing.
  await page.type('input[type=text]', '  ')
  await page.tap('确定')
  expect(page.toast()).toBe('请输入老师昵称')
  await page.type('input[type=text]', '陈老师')
  await page.tap('确定')
  expect([page.toast(), posts().length]).toEqual(['上传失败请重试！', 0])

  upload = { url: uploaded }
  await page.tap('确定')
  expect(page.toast()).toBe('昵称已存在')
  reply = { tid: 5 }
  await page.tap('确定')
  // Two posts: the one refused for its name and the one accepted. The failed upload before them
  // posted nothing.
  expect(posts().map(({ fields }) => fields)).toEqual(Array(2).fill({ img: uploaded, nickname: '陈老师' }))
  expect(page.text()).toContain('二维码上传成功')

  record = saved
  await page.type('input[type=text]', '陈静老师')
  // By now the page has loaded the stored record, which still says 陈老师; the input must keep the
  // newer 陈静老师.
  await vi.advanceTimersByTimeAsync(1500)
  await page.settle()
  expect(page.text()).toContain('您已上传二维码，成功认证老师身份')
  expect(page.text()).toContain(link)
  expect(page.root.querySelector<HTMLInputElement>('input[type=text]')!.value).toBe('陈静老师')
})

test('a teacher’s new name is sent together with the stored picture; without a picture, nothing is sent', async () => {
  const page = await open({ 'teacher/index': saved })
  expect(page.find(`img[src="${uploaded}"]`)).toBeDefined()
  await vi.waitFor(() => expect(page.find('.invitation img[src^="data:image/png"]')).toBeDefined())
  await page.type('input[type=text]', '陈静')
  // This click isn't awaited, so the tap below arrives while the first save is still running. One
  // POST is expected from both.
  page.find('确定')!.click()
  await page.tap('确定')
  expect(page.sent('base/upload')).toHaveLength(0)
  expect(page.sent('teacher/index').filter(({ method }) => method === 'POST')).toMatchObject([
    { fields: { img: uploaded, nickname: '陈静' } },
  ])
  const copy = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  await page.tap('复制')
  expect(copy).toHaveBeenCalledWith(link)
  await page.tap('[aria-label=删除图片]')
  await page.tap('确定')
  expect(page.toast()).toBe('请上传二维码')
})
