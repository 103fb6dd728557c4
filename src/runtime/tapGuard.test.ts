/*
 * Sends simulated taps through the tap guard and lists in `counted` the class of each control
 * whose tap got through. The guard listens on the window in the capture phase, so a tap that it
 * drops never reaches the handler on `body`.
 */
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
    <button class="send">提交</button>
    <div role="switch" class="off"></div>
    <p class="text">文字</p>
    <p class="layer"></p>
    <label class="name"><i>同意</i><input type="checkbox" class="box"></label>`
  document.body.onclick = ({ target }) => {
    const control = (target as Element).closest('button, div, p, label')!
    counted.push(control.className)
    if (control.matches('.like')) control.innerHTML = '已赞'
    // The attribute is gone again at once, but the guard's observer reports the change all the
    // same.
    if (control.matches('.send'))
      for (const isBusy of [true, false]) control.toggleAttribute('aria-busy', isBusy)
    if (control.matches('.off')) control.className = 'on'
  }
})
afterEach(() => {
  // Also makes the guard forget the last tap. Times start at 1000 again in each test, and a tap at
  // 1000 after one at 5200 would pass for a quick second tap.
  end()
  document.body.onclick = null
  document.body.innerHTML = ''
})

/** Simulates the tap of a finger. Returns false if the tap guard has dropped the tap. */
async function tap(selector: string, timeStamp: number, { clientX = 0, detail = 1 } = {}) {
  const event = new MouseEvent('click', { bubbles: true, cancelable: true, detail, clientX })
  // The guard ignores clicks made by scripts, so the event has to claim that it is a real one.
  for (const [key, value] of Object.entries({ isTrusted: true, timeStamp }))
    Object.defineProperty(event, key, { value })
  const mayGoOn = document.querySelector(selector)!.dispatchEvent(event)
  // The observer reports changes only after the running code has ended. Without this pause, the
  // next tap could come before the guard knows of them.
  await new Promise(resolve => setTimeout(resolve))
  return mayGoOn
}

test('the second of two quick taps counts only on the same control, and only if that hasn’t changed', async () => {
  await tap('.more b', 1000)
  expect(await tap('.more i', 1200)).toBe(true)
  await tap('.off', 2000)
  await tap('.on', 2200)
  expect(counted, 'a switch is turned back').toEqual(['more', 'more', 'off', 'on'])

  counted = []
  await tap('.text', 3000)
  await tap('.text', 3200)
  await tap('.like', 4000)
  await tap('.like', 4200)
  // The dropped tap at 4200 counts as the last one, so only 200 ms have passed. Measured from
  // 4000, it would be 400 ms and the tap would count.
  expect(await tap('.more', 4400), 'the finger has not paused yet').toBe(false)
  await tap('.send', 5000)
  await tap('.send', 5200)
  expect(counted, 'sent once, however soon the answer comes').toEqual(['text', 'like', 'send'])
})

// The first two cases lie exactly on the limits, which no longer belong to a double tap.
test.each([
  ['300 ms later', 1300, {}],
  ['25 px aside', 1100, { clientX: 25 }],
  ['by a key', 1100, { detail: 0 }],
])('a second tap %s counts, too', async (_, time, fields) => {
  await tap('.text', 1000)
  await tap('.layer', time, fields)
  expect(counted).toEqual(['text', 'layer'])
})

test('a tap on a label reaches its field; a quick second tap doesn’t reach a sheet that has just opened', async () => {
  expect(await tap('.name i', 1000)).toBe(true)
  expect(await tap('.box', 1000)).toBe(true)
  await tap('.text', 2000)
  expect(await tap('.layer', 2000)).toBe(false)
})
