/*
 * Checks what becomes of HTML from the server, on two levels. `readMarkup` alone is enough for
 * changes to the parsed elements, while links and videos need `RichText` on an open page, because
 * they depend on the page stack. For that, `openPage` gets a table of pages in which one address
 * renders nothing but the component.
 */
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { push } from '@/runtime/stack'
import { emptyPages, openPage } from '../../tests/openPage'
import { readMarkup } from './markup'
import RichText from './RichText.vue'

const page = '/pages/setting/rich-text'
const markup = `报名入口：
  <a href="https://a.example/x?a=1"><b>site</b></a>
  <a href="#/pages/me/me">anchor</a>
  <a href="weixin://dl">scheme</a>
  <a href="javascript:alert(1)">script</a>
  <svg><a xlink:href="https://a.example/"><text>drawing</text></a></svg>`

test('in server markup, a link to a web page opens it above the current page, and any other link does nothing', async () => {
  const { root, stack, storage, settle } = await openPage(page, {
    pages: {
      ...emptyPages,
      [`.${page}.vue`]: async () => ({ default: { render: () => h(RichText, { html: markup }) } }),
    },
  })
  // A click reaches the root after it has passed the component. If its default action isn't
  // prevented by then, the browser would follow the link.
  const leave = vi.fn((event: Event) => event.defaultPrevented || expect.fail('the browser follows the link'))
  root.addEventListener('click', leave)
  const tap = (selector: string) =>
    root.querySelector(selector)!.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }))
  // This selects four links, including the one in the drawing: its address is in `xlink:href`,
  // which `[href]` doesn't match.
  for (const link of root.querySelectorAll('a:not([href^=https])'))
    link.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }))
  expect(stack()).toEqual([page])
  // Taps the `<b>` within the link, as the target of a click is often not the link itself.
  tap('b')
  await settle()
  expect(leave).toHaveBeenCalledTimes(5)
  expect(stack()).toEqual([page, '/pages/webview/index'])
  // The address reaches the web view page through the storage, not through the URL of that page.
  expect(storage.get('jump_url')).toBe('https://a.example/x?a=1')
})

test('a video in server markup stops when another page opens', async () => {
  const html = '<p>讲座<video src="https://a.example/v.mp4" controls></video></p>'
  const { root, settle } = await openPage(page, {
    pages: {
      ...emptyPages,
      [`.${page}.vue`]: async () => ({ default: { render: () => h(RichText, { html }) } }),
    },
  })
  const film = root.querySelector('video')!
  // A video is paused until it is played, so without this line the last check would prove nothing.
  await film.play()
  push('/pages/course_purchase/purchase?id=7')
  await settle()
  expect(film.paused).toBe(true)
})

test('on iPhones, a video in server markup plays within the text, not on the full screen', () => {
  const body = readMarkup('<p>心肺复苏<video src="https://a.example/v.mp4" controls></video></p>')
  expect(body.querySelector('video')!.hasAttribute('playsinline')).toBe(true)
})

test('styles that were copied along with a text don’t appear as text', () => {
  // `textContent` includes the content of `<style>` elements, so the texts are equal only if the
  // element is gone.
  const copied = '<section><style>.rich_media{color:#333}</style>心肺复苏</section>'
  expect(readMarkup(copied).textContent).toBe('心肺复苏')
})

test('a copied picture is shown even if its `src` holds only a placeholder', () => {
  // The address in `data-src` replaces the placeholder, and gets `https:` because it has no
  // protocol.
  const copied = '<img src="data:image/gif;base64,R0" data-src="//a.example/b.png">'
  expect(readMarkup(copied).querySelector('img')!.getAttribute('src')).toBe('https://a.example/b.png')
})
