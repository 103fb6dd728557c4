/*
 * Writes on the pad of a contract, clears it, and checks that saving sends nothing until it is
 * written on again.
 */
import { expect, test, vi } from 'vitest'
import { openPage } from '../../tests/openPage'

test('an empty or cleared pad gives no signature', async () => {
  // The canvas now gives a picture even when it is empty, so the refusal can't come from the
  // picture data.
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockReturnValue('data:image/png;base64,drawn')
  const { tap, root, dialog, sent } = await openPage('/pages/contract/contract_detail?id=5', {
    edition: 'web',
    answers: { 'contract/info': { info: { id: 5, status: 1, role_type: 2, edit_status: 1 } } },
  })
  await tap('签字')
  const pad = root.querySelector('canvas')!
  // The real method throws for events made by a script, as they belong to no active pointer.
  pad.setPointerCapture = () => {}
  const write = () => {
    for (const type of ['pointerdown', 'pointerup']) pad.dispatchEvent(new PointerEvent(type, { button: 0 }))
  }
  write()
  await tap('清除')
  await tap('保存')
  expect([dialog()?.text, sent('sign')]).toEqual(['请先进行签名！', []])
  dialog()!.answer('ok')
  write()
  await tap('保存')
  expect([dialog(), sent('sign').length]).toEqual([undefined, 1])
})
