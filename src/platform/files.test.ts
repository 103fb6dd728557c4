/*
 * Checks where `saveFile` and `saveFrom` send a file: to the phone's storage, a browser download,
 * WeChat's viewer or the surrounding app. The edition, the user agent and the fake host select the
 * route, and spies record what reached it.
 */
import { expect, test, vi } from 'vitest'
import { openPage } from '../../tests/openPage'
import { saveFile, saveFrom } from './files'

const blank = '/pages/webview/index'
const file = new Blob(['x'])

test('the phone stores a file under a safe name, and the user is told whether that worked', async () => {
  // The error page has a body, too. Without the status check in `saveFrom`, it would be stored as
  // the PDF.
  const app = await openPage(blank, { server: () => new Response('<h1>gone</h1>', { status: 404 }) })
  // Each call of `save` takes the next outcome: stored, refused, rejected. The last two must give
  // the same toast.
  const outcomes = [async () => true, async () => false, () => Promise.reject(new Error('full'))]
  const save = vi.fn(() => outcomes.shift()!())
  window.phoneHost = { saveFile: save }
  for (const words of ['保存成功', '文件保存失败', '文件保存失败']) {
    await saveFile('../100% A&B #2: 1/3.pdf', file)
    expect(app.toast()).toBe(words)
  }
  // Only the slashes and the colon become "_". Dots, "%", "&" and "#" stay as they are.
  expect(save).toHaveBeenCalledWith('.._100% A&B #2_ 1_3.pdf', file)

  await saveFrom('/files/gone.pdf', 'a.pdf')
  expect([app.toast(), save.mock.calls.length], 'a file that is missing').toEqual(['文件保存失败', 3])

  window.phoneHost = {}
  await saveFile('a.pdf', file)
  expect(app.toast()).toBe('当前设备无法保存文件')
  delete window.phoneHost
})

test("a browser downloads a file, WeChat's browser shows it, a web page in the app passes it to the app", async () => {
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {})
  await openPage(blank, { edition: 'web' })
  await saveFile('a.pdf', file)
  expect(click.mock.contexts[0]).toMatchObject({ download: 'a.pdf' })

  const shown = vi.spyOn(location, 'assign').mockImplementation(() => {})
  const agent = vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('… MicroMessenger/8.0')
  await saveFile('a.pdf', file)
  expect(shown).toHaveBeenCalledWith(expect.stringMatching(/^blob:/))
  agent.mockRestore()

  await openPage(blank, { edition: 'web', insideApp: true })
  const post = vi.spyOn(window.parent, 'postMessage')
  await saveFile('a.pdf', file)
  expect(post).toHaveBeenCalledWith({ signal: 'file', name: 'a.pdf', file }, location.origin)
  // The one click is from the plain browser. Inside the app, the edition is "web" as well, so
  // `saveFile` has to check for the app before it downloads.
  expect(click).toHaveBeenCalledTimes(1)
})
