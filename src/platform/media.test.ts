/*
 * Checks what users are told when pictures are saved by the phone, by a browser or in WeChat's
 * browser. The first test plays both sides in turn: it takes the message that a web page posts and
 * hands it to the app's bridge.
 */
import { expect, test, vi } from 'vitest'
import { useBridge } from '@/modules/webpages/useBridge'
import { openPage } from '../../tests/openPage'
import { savePicture, savePictures } from './media'

test('the app saves pictures for its web pages, and tells the user whether that worked', async () => {
  const web = await openPage('/pages/webview/index', { edition: 'web', insideApp: true })
  // Undefined means that the app will report the outcome, so the web page shows no toast of its
  // own.
  expect(await savePicture('/files/qr.png')).toBeUndefined()
  const [message] = web.posted()

  const app = await openPage('/pages/webview/index')
  const outcomes = [true, false]
  const save = vi.fn(async () => outcomes.shift()!)
  window.phoneHost = { savePicture: save }
  for (const words of ['保存成功', '图片保存失败']) {
    useBridge().act(message)
    await app.settle()
    expect(app.toast()).toBe(words)
  }
  expect(save).toHaveBeenCalledWith(`${location.origin}/files/qr.png`)
  delete window.phoneHost
})

// The first picture gives false and the second true. `savePictures` goes on after a failure and
// looks for false first, so one missing picture is enough for the error toast.
test('if one of several pictures is missing, the user is told, and the others are saved', async () => {
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {})
  const page = await openPage('/pages/webview/index', {
    edition: 'web',
    server: ({ url }) => new Response('', { status: url.endsWith('there.png') ? 200 : 404 }),
  })
  await savePictures(['/gone.png', '/there.png'])
  expect(page.toast()).toBe('图片保存失败')
  expect(click.mock.contexts).toMatchObject([{ download: 'there.png' }])
})

test("in WeChat's browser, which can't download, the user is asked to long-press the picture", async () => {
  const agent = vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('… MicroMessenger/8.0')
  const page = await openPage('/pages/webview/index', { edition: 'web' })
  // `savePicture` shows the hint and returns undefined. `savePictures` then finds neither true nor
  // false and shows no message that could replace the hint.
  await savePictures(['data:image/png;base64,'])
  expect(page.toast()).toBe('请长按图片保存')
  agent.mockRestore()
})
