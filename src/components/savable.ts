import { edition, insideApp } from '@/config/edition'
import { savePicture } from '@/platform/media'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'
import './savable.css'

/** px that a resting finger strays */
const reach = 10

/**
 * What to bind to a picture, or to a box with some: a long press on one puts it among the phone's own. Browsers have a
 * menu of their own for that.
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
    // A long press is no tap on what the picture may stand in, like a link.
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
