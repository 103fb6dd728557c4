import { edition, insideApp } from '@/config/edition'
import { savePicture } from '@/platform/media'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'
import './savable.css'

/** How far a finger may move during a long press, in px. If it moves further, the user is scrolling. */
const reach = 10

/**
 * Attributes for a picture, or for a box with pictures: a long press on a picture saves it to the phone's album.
 * Browsers have a menu of their own for that, so there the result is empty.
 */
export function useSavable() {
  const page = usePage()
  let release = () => {}
  let first: Touch
  let isHeld = false

  function press({ touches, target }: TouchEvent) {
    release()
    isHeld = false
    first = touches[0]!
    const address = (target as Element).closest('img')?.getAttribute('src')
    if (!address || touches.length > 1) return
    release = page.later(600, async () => {
      isHeld = true
      if (await savePicture(address)) msg('保存成功')
    })
  }

  function move({ touches }: TouchEvent) {
    const { clientX, clientY } = touches[0]!
    if (Math.hypot(clientX - first.clientX, clientY - first.clientY) > reach) release()
  }

  function lift(event: TouchEvent) {
    release()
    // A long press must not count as a tap, for example on a link around the picture.
    if (isHeld) event.preventDefault()
  }

  if (edition() !== 'app' && !insideApp()) return {}
  return {
    class: 'savable',
    onTouchstartPassive: press,
    onTouchmovePassive: move,
    onTouchend: lift,
    onTouchcancel: () => release(),
  }
}
