import { expect, test, vi } from 'vitest'
import * as core from '@/request/core'
import { hideToast } from '@/runtime/feedback'
import { back, pages as opened, topPage } from '@/runtime/stack'
import { createSampleServer } from '../server/sampleServer'
import { nameOf, open, pages, settleAll } from './openEveryPage'
import { closePage } from './openPage'

// A tap has to send its POST request within 5 s, even if the server refuses all other requests or doesn't answer them.
// If the answer to the POST request gets lost, the next tap has to send it again.

type Line = 'good' | 'refusing' | 'silent'

/**
 * Paths of requests that show no message when they fail, although a tap needs what they load: for example a comment to
 * reply to, earlier answers or a chest to open.
 */
const content = /\/(talk|vod\/reply|cache|message\/people|every\/(box_)?level)/

/** The controls that the test taps. It leaves out those already chosen, because a tap could undo the choice. */
const tappable =
  ':is(button, [role=button], [role=checkbox]):not([aria-checked=true]), [role=switch], form:not(:has(button))'

/**
 * 1 for controls in the title bar, otherwise 0. Those with 1 are tapped last, because they lead away from the page.
 * Before that, its other controls must have sent their lost requests again.
 */
const inBar = (element: Element) => Number(!!element.closest('.nav-bar'))

const isShown = (element: Element) =>
  !element.closest('[style*="display: none"], [class*=leave-active], .back')

const entries: [RegExp, string][] = [
  [/one-time|验证码|编码/, '123456'],
  [/tel|手机/, '13800138009'],
  [/身份证/, '32010219900101002X'],
  [/number|numeric|decimal|数量/, '10'],
  [/./, '小林'],
]

function fill(layer: Element) {
  const typed = 'input:not([type=file], [type=search], [readonly]), textarea'
  for (const field of layer.querySelectorAll<HTMLInputElement>(typed)) {
    const hints = [field.type, field.autocomplete, field.inputMode, field.placeholder].join()
    field.value = entries.find(([kind]) => kind.test(hints))![1]
    field.dispatchEvent(new Event('input'))
  }
}

/**
 * Taps every control on a page and in its sheets. Returns the path to which each control posts first. `known`: the
 * paths that this function has returned before, while the server answered normally.
 */
async function tapAll(entry: (typeof pages)[number], line: Line, known: Record<string, string> = {}) {
  const posts: Record<string, string> = {}
  const done = new Set<string>()
  /** For each control whose POST request has got lost once, the path of that request. */
  const lost = new Map<string, string>()
  /**
   * One function for each request that has to wait until the 5 s after a tap are over. Calling it sends the request.
   */
  const held: (() => void)[] = []
  /** The name of the tapped control. Empty again after 5 s, because only a request sent by then counts as its own. */
  let tapped = ''
  const { send } = core
  const spy = vi.spyOn(core, 'send').mockImplementation(async (...request) => {
    const [address, , , { type, quiet }] = request
    const isPost = type === 'post' && !quiet
    const expected = known[tapped]
    if (line === 'refusing' && isPost && expected === address && !lost.has(tapped)) {
      lost.set(tapped, address)
      done.delete(tapped)
      return undefined
    }
    // A lost request may be sent again by another control. After a share, this is the control that had asked for the
    // share, as the user needn't share twice. For coins that are already paid for, the next tap doesn't pay again but
    // claims them, by a path with "recovery" instead of "pay".
    const isAgain = [...lost.values()].includes(address)
    if (isPost && tapped && (expected || isAgain || line === 'good'))
      posts[tapped] ??= address.replace('recovery', 'pay')
    const isContent = !expected && (!quiet || content.test(address))
    if (line === 'good' || isPost || isContent) return send(...request)
    if (line === 'refusing') return { code: 0, msg: '', data: null }
    await new Promise<void>(resolve => !quiet && held.push(resolve))
    return send(...request)
  })

  async function openAnew() {
    await closePage()
    localStorage.clear()
    sessionStorage.clear()
    const { fetch } = await createSampleServer()
    const page = await open(entry, request => fetch(request), { alone: true })
    await vi.advanceTimersByTimeAsync(5000)
    // Lets ten minutes pass, after which the page requests its content again before a tap may use it.
    if (line !== 'good') vi.setSystemTime(Date.now() + 10 * 60_000)
    return { ...page, own: topPage()! }
  }
  let page = await openAnew()

  async function tap(control: HTMLElement) {
    tapped = nameOf(control)
    hideToast()
    if (control instanceof HTMLFormElement) control.requestSubmit()
    else control.click()
    await settleAll(page, 1)
    while (page.dialog()) {
      page.dialog()!.answer('ok')
      await settleAll(page, 1)
    }
    // Simulated services, like a payment, ask how they should end. The first choice is success.
    document.querySelector<HTMLElement>('.van-action-sheet__item')?.click()
    await vi.advanceTimersByTimeAsync(5000)
    await page.settle()
    tapped = ''
    for (const goOn of held.splice(0)) goOn()
    await settleAll(page, 1)
    if (!opened().includes(page.own)) page = await openAnew()
    while (topPage() !== page.own) {
      back()
      await page.settle()
    }
  }

  const sheets = () => [...document.querySelectorAll('.van-popup')].filter(isShown)
  /** The names of the controls whose taps have led from the page to the sheet on top. */
  const way: string[] = []
  for (;;) {
    const before = sheets()
    const layer = before.at(-1) ?? page.root.querySelector('section.frame:not([style*="display: none"])')!
    fill(layer)
    await page.settle()
    const controls = [...layer.querySelectorAll<HTMLButtonElement>(tappable)]
      .filter(control => isShown(control) && !done.has(nameOf(control)))
      .sort((one, other) => inBar(one) - inBar(other))
    const control =
      controls.find(({ disabled }) => !disabled) ?? controls.find(control => known[nameOf(control)])
    if (!control) {
      if (!page.own.closeLayer()) break
      await settleAll(page, 1)
      continue
    }
    const name = nameOf(control)
    done.add(name)
    await tap(control)
    const isCutShort = controls.length > 1 && sheets().length < before.length
    if (!before.length) way.length = 0
    // Forgets the taps that led to this sheet, so that they are made again and open it once more: if a lost request has
    // to be sent again, or if the sheet closed before all its controls were tapped.
    if (!done.has(name) || isCutShort) for (const step of way.splice(0)) done.delete(step)
    else if (sheets().at(-1) !== layer) way.push(name)
  }
  spy.mockRestore()
  return posts
}

/** All paths to which the tests above have posted. */
const paths = new Set<string>()

// Only the app's pages are tested, because those of the web edition send the same POST requests.
test.each(pages.filter(({ edition }) => edition === 'app'))(
  'each tap on $url sends its data at once, even on a bad network',
  async entry => {
    // Begins at noon, as the clock may run on for half an hour: the calendar would change on a month's last evening.
    vi.useFakeTimers({
      now: new Date().setHours(12, 0),
      toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
    })
    vi.spyOn(Math, 'random').mockReturnValue(0.5)
    const posts = await tapAll(entry, 'good')
    if (!Object.keys(posts).length) return
    for (const path of Object.values(posts)) paths.add(path)
    for (const line of ['refusing', 'silent'] as const) {
      const sent = new Set(Object.values(await tapAll(entry, line, posts)))
      const missing = Object.values(posts).filter(path => !sent.has(path))
      expect(missing, `on a ${line} line`).toEqual([])
    }
  },
)

test('the tests above have found most of the paths to which the app posts', () => {
  expect(paths.size).toBeGreaterThan(120)
})
