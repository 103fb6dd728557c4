import { afterEach, beforeEach, expect, test } from 'vitest'
import { startTapGuard } from './tapGuard'

let counted: string[]
let end: () => void

beforeEach(() => {
  counted = []
  end = startTapGuard()
  document.body.innerHTML = `
    <button class="more"><b>+</b><i>+</i></button>
    <button class="like">赞</button>
    <div role="switch" class="off"></div>
    <p class="text">文字</p>
    <p class="layer"></p>`
  document.body.onclick = ({ target }) => {
    const control = (target as Element).closest('button, div, p')!
    counted.push(control.className)
    if (control.matches('.like')) control.innerHTML = '已赞'
    if (control.matches('.off')) control.className = 'on'
  }
})
afterEach(() => {
  end()
  document.body.onclick = null
  document.body.innerHTML = ''
})

/** As a finger does it. True: the browser may do its part. */
function tap(selector: string, timeStamp: number, { clientX = 0, detail = 1 } = {}) {
  const event = new MouseEvent('click', { bubbles: true, cancelable: true, detail, clientX })
  for (const [key, value] of Object.entries({ isTrusted: true, timeStamp }))
    Object.defineProperty(event, key, { value })
  return document.querySelector(selector)!.dispatchEvent(event)
}

test('the second of two quick taps counts where it meets the same control, looking the same', () => {
  tap('.more b', 1000)
  expect(tap('.more i', 1200)).toBe(true)
  tap('.off', 2000)
  tap('.on', 2200)
  expect(counted, 'a switch is turned back').toEqual(['more', 'more', 'off', 'on'])

  counted = []
  tap('.text', 3000)
  tap('.text', 3200)
  tap('.like', 4000)
  tap('.like', 4200)
  expect(tap('.more', 4400), 'the finger has not paused yet').toBe(false)
  expect(counted).toEqual(['text', 'like'])
})

test.each([
  ['300 ms later', 1300, {}],
  ['25 px aside', 1100, { clientX: 25 }],
  ['handed on by a label', 1000, {}],
  ['by a key', 1100, { detail: 0 }],
])('a tap %s stands for itself', (_, time, fields) => {
  tap('.text', 1000)
  tap('.layer', time, fields)
  expect(counted).toEqual(['text', 'layer'])
})
