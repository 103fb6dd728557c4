import { expect, test, vi } from 'vitest'
import * as core from '@/request/core'
import { hideToast } from '@/runtime/feedback'
import { back, pages as opened, topPage } from '@/runtime/stack'
import { createSampleServer } from '../server/sampleServer'
import { nameOf, type OpenedPage, open, settleAll, stopTime, webPages } from './openEveryPage'

// Besides its content, a page requests less important things, and shows no message if these fail to load. Even then,
// each tap has to do its work or say that it can't.

const tappable = 'section.frame:not([style*="display: none"]) :is(button:not([disabled]), [role=button])'

const layers = () =>
  [...document.querySelectorAll<HTMLElement>('.van-popup')]
    .filter(({ className, style }) => style.display !== 'none' && !className.includes('leave-active'))
    .map(layer => layer.textContent + [...layer.querySelectorAll('img')].map(({ src }) => src).join())

/** Taps each kind of control on a page and returns what happens. `open` opens the page anew if a tap has closed it. */
async function tapAll(open: () => Promise<OpenedPage>, names?: string[]) {
  let page = await open()
  let own = topPage()!
  const controls = () =>
    [...page.root.querySelectorAll<HTMLElement>(tappable)].filter(
      control => !control.closest('.back, .live, .van-popup, [style*="display: none"]'),
    )
  const done = new Map<string, unknown[]>()
  for (const name of names ?? new Set(controls().map(nameOf))) {
    const control = controls().find(control => nameOf(control) === name)
    if (!control) continue
    page.dialog()?.answer('cancel')
    const before = layers()
    hideToast()
    control.click()
    await settleAll(page, 2)
    const news = layers().filter(layer => !before.includes(layer))
    done.set(name, [topPage()!.url, page.dialog()?.text, page.toast(), news])
    if (!opened().includes(own)) {
      page = await open()
      own = topPage()!
    }
    for (let left = 5; left && (topPage() !== own || own.closeLayer()); left--) {
      if (topPage() !== own) back()
      await page.settle()
    }
  }
  return done
}

/** Requests for adverts and live lessons. The test doesn't lose these, because no tap needs what they load. */
const dispensable = /advert|live_schedule/

test.each(webPages)('each tap on $url does its work or says that it could not', async entry => {
  stopTime()
  vi.spyOn(window, 'open').mockReturnValue({} as Window)
  const { send } = core
  let isLosing = false
  let hasLost = false
  vi.spyOn(core, 'send').mockImplementation(async (...request) => {
    const [address, , , { quiet }] = request
    if (!isLosing || !quiet || dispensable.test(address)) return send(...request)
    hasLost = true
    return undefined
  })
  const openWith =
    ({ loses = true, staysOnline = true } = {}) =>
    async () => {
      const { fetch } = await createSampleServer()
      // Removes a payment that an earlier tap has left unfinished. Otherwise the page would ask whether it was made.
      localStorage.clear()
      let isOnline = true
      const answer = (request: Request) => {
        if (!isOnline) throw new TypeError('Failed to fetch')
        return fetch(request)
      }
      isLosing = loses
      const page = await open(entry, answer, { alone: true })
      isLosing = false
      isOnline = staysOnline
      return page
    }
  await openWith()()
  if (!hasLost) return
  const whole = await tapAll(openWith({ loses: false }))
  const names = [...whole.keys()]
  for (const [name, outcome] of await tapAll(openWith(), names))
    expect(outcome, name).toEqual(whole.get(name))
  for (const [name, outcome] of await tapAll(openWith({ staysOnline: false }), names)) {
    const [, dialog, toast] = outcome
    if (!dialog && !toast) expect(outcome, `${name}, without a network`).toEqual(whole.get(name))
  }
})
