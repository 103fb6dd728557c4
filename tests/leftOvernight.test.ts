import { expect, test, vi } from 'vitest'
import { hideToast } from '@/runtime/feedback'
import { createSampleServer } from '../server/sampleServer'
import { open, watchErrors, webPages } from './openEveryPage'

const errors = watchErrors()

test.each(webPages)('$url stays as it was left when the user comes back the next morning', async page => {
  const { fetch } = await createSampleServer()
  let isSignedOut = false
  const { root, stack, dialog, toast, settle, text } = await open(page, request =>
    isSignedOut ? Response.json({ code: 401, msg: '请先登录', data: null }) : fetch(request),
  )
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

  let night = 0
  const { now } = Date
  vi.spyOn(Date, 'now').mockImplementation(() => now() + night * 10 * 3_600_000)
  for (isSignedOut of [true, false]) {
    night++
    document.dispatchEvent(new Event('visibilitychange'))
    for (let i = 0; i < 3; i++) {
      await new Promise(resolve => setTimeout(resolve))
      await settle()
    }
    expect(shown()).toEqual(before)
    expect([toast(), errors]).toEqual([undefined, []])
  }
})
