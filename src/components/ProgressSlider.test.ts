/*
 * Drags a slider partway and then cancels the pointer, comparing the height and the filled part
 * before, during and after.
 */
import { expect, test } from 'vitest'
import { openPage } from '../../tests/openPage'

test('if the phone interrupts a drag for a gesture of its own, the slider returns to its old position', async () => {
  await import('@/pages/test/samples/Charts.vue')
  const { find, settle } = await openPage('/pages/test/test?part=Charts')
  const slider = find('.video .slider')!
  // In a box that starts at 0 and is 100 wide, `clientX` equals the percentage: 60 fills 60%.
  slider.getBoundingClientRect = () => new DOMRect(0, 0, 100, 17)
  const track = () => find('.video .track')!.style.height
  const done = () => find('.video .done')!.style.width
  const finger = async (type: string, clientX: number) => {
    slider.dispatchEvent(new PointerEvent(type, { clientX }))
    await settle()
  }

  const atRest = track()
  await finger('pointerdown', 50)
  await finger('pointermove', 60)
  expect([track() === atRest, done()]).toEqual([false, '60%'])
  await finger('pointercancel', 60)
  // The 60% from the drag is dropped, and the 30% from before it is back.
  expect([track() === atRest, done()]).toEqual([true, '30%'])
})
