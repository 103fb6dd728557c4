/*
 * Opens each web page against a sample server, moves the clock on by ten hours a night and sends
 * the page a visibility event. The first test compares the page stack, dialog, load failure and
 * field values before and after two nights, with the user signed out after the first and signed in
 * after the second. The second test begins with a page whose requests all failed. Both allow quiet
 * requests in the morning, but no others.
 */
import { expect, test, vi } from 'vitest'
import * as core from '@/request/core'
import { hideToast } from '@/runtime/feedback'
import { createSampleServer } from '../server/sampleServer'
import { type OpenedPage, open, settleAll, watchErrors, webPages } from './openEveryPage'

const errors = watchErrors()

/**
 * Puts the phone away for the night. The returned function takes it out the next morning, and returns the paths of
 * those requests made then that would show a message if they failed.
 */
function putAway(page: OpenedPage) {
  // Taken before the spy replaces it, because the mock calls it and would otherwise call itself
  // without end.
  const { now } = Date
  const { send } = core
  let nights = 0
  const loud: string[] = []
  vi.spyOn(Date, 'now').mockImplementation(() => now() + nights * 10 * 3_600_000)
  vi.spyOn(core, 'send').mockImplementation((...request) => {
    const [address, , , { quiet }] = request
    if (!quiet) loud.push(address)
    return send(...request)
  })
  return async () => {
    // The clock moves before the event, so that the page wakes up to the later time: 10 hours
    // ahead on the first call, 20 on the second.
    nights++
    document.dispatchEvent(new Event('visibilitychange'))
    await settleAll(page, 3)
    return loud
  }
}

test.each(webPages)('$url stays as it was left when the user comes back the next morning', async entry => {
  const { fetch } = await createSampleServer()
  let isSignedOut = false
  const page = await open(entry, request =>
    isSignedOut ? Response.json({ code: 401, msg: '请先登录', data: null }) : fetch(request),
  )
  const { root, stack, dialog, toast, settle, text } = page
  const fields = () => [...root.querySelectorAll<HTMLInputElement>('input:not([type=file]), textarea')]
  for (const field of fields().filter(field =>
    field.matches(':not([type=checkbox], :disabled, [readonly])'),
  )) {
    field.value = '1'
    field.dispatchEvent(new Event('input'))
  }
  await settle()
  const shown = () => [stack(), dialog(), text().includes('加载失败'), fields().map(({ value }) => value)]
  const before = shown()
  hideToast()
  errors.length = 0

  const takeOut = putAway(page)
  // Assigns to the outer variable, which the server function reads anew at each request.
  for (isSignedOut of [true, false]) {
    expect(await takeOut()).toEqual([])
    expect(shown()).toEqual(before)
    expect([toast(), errors]).toEqual([undefined, []])
  }
})

test.each(webPages)(
  'if $url failed to load in the evening, the user sees no network error the next morning',
  async entry => {
    const { fetch } = await createSampleServer()
    let isOnline = false
    const page = await open(entry, request => {
      if (!isOnline) throw new TypeError('Failed to fetch')
      return fetch(request)
    })
    isOnline = true
    expect(await putAway(page)()).toEqual([])
  },
)
