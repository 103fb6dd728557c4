/*
 * Checks the pager together with the component that draws it, on a page opened for each test.
 * Calls to the pager or pointer events start a move, and fake timers decide when its slide ends.
 * What is drawn, the scroll position and the recorded `onArrive` calls are then compared. Since a
 * move is reported only when it finishes, each test has to let the slide rest, or interrupt it on
 * purpose.
 */
import { expect, test, vi } from 'vitest'
import { type Component, defineComponent, h } from 'vue'
import { openPage } from '../../../tests/openPage'
import QuestionPager from './QuestionPager.vue'
import { type Pager, usePager } from './usePager'

interface Item {
  name: string
  seen?: boolean
}

const items = (...names: string[]): Item[] => names.map(name => ({ name }))

/**
 * The fake timers must be in place before the page opens, so that the slide's timer is under the
 * test's control. `pager` is assigned while the page is set up, hence before `openPage` is
 * through.
 */
async function openPager() {
  vi.useFakeTimers()
  const events: unknown[] = []
  let pager!: Pager<Item>
  const TestPage = defineComponent(() => {
    pager = usePager<Item>({
      // Leaves a mark that is drawn as "!". It tells questions reached by a move from those shown
      // by `open` or `jump`, which don't call `prepare`.
      prepare: item => {
        item.seen = true
      },
      onArrive: ({ name }, step) => events.push([name, step]),
    })
    pager.open(items('甲', '乙', '丙'))
    const draw = ({ question: { name, seen }, index }: { question: Item; index: number }) =>
      h('p', `${index + 1}${name}${seen ? '!' : ''}`)
    return () => h(QuestionPager as unknown as Component, { pager }, { default: draw })
  })
  const { settle, root, toast, top } = await openPage('/pages/test/test', {
    pages: { './pages/test/test.vue': async () => ({ default: TestPage }) },
  })
  return {
    pager,
    events,
    toast,
    settle,
    root,
    scroller: top().scroller!,
    shown: () => [...root.querySelectorAll('p')].map(({ textContent }) => textContent),
    async rest() {
      // As long as `moveTime`, so a slide that was just released ends here.
      vi.advanceTimersByTime(300)
      await settle()
    },
  }
}

test('the next question slides in and replaces the current one', async () => {
  const { pager, events, shown, settle, rest, scroller } = await openPager()
  expect(shown()).toEqual(['1甲'])
  // The new question is drawn 300 px down. When the slide ends, that offset is subtracted: 300 -
  // 300 = 0.
  scroller.scrollTop = 300
  pager.go(1)
  await settle()
  expect(pager.current?.name).toBe('乙')
  expect(shown()).toEqual(['1甲', '2乙!'])
  expect(events).toEqual([])
  await rest()
  expect(shown()).toEqual(['2乙!'])
  expect(scroller.scrollTop, 'it begins at its top').toBe(0)

  // The user can go back at once, without waiting for the slide to end.
  pager.go(1)
  // Going back first finishes the slide to 丙, which is why its arrival is reported although no
  // time has passed.
  pager.go(-1)
  await rest()
  expect(shown()).toEqual(['2乙!'])
  expect(events).toEqual([
    ['乙', 1],
    ['丙', 1],
    ['乙', -1],
  ])
})

test('a question follows the finger; wherever the finger lets go, exactly one question is shown', async () => {
  // The width that a full slide covers, seen below as -400px.
  vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(400)
  const { root, shown, settle, rest } = await openPager()
  const area = root.querySelector<HTMLElement>('.pager')!
  const place = () => root.querySelector<HTMLElement>('.track')!.style.transform
  area.setPointerCapture = () => {}
  async function swipe(way: number, end = 'pointerup') {
    const finger = (type: string, x: number) =>
      area.dispatchEvent(new PointerEvent(type, { clientX: x, isPrimary: true, bubbles: true }))
    finger('pointerdown', 200)
    finger('pointermove', 200 + way)
    // `dispatchEvent` returns false if a listener prevented the default, which here means that the
    // swipe doesn't scroll the page as well.
    const isScroll = area.dispatchEvent(new Event('touchmove', { cancelable: true }))
    expect([place(), isScroll]).toEqual([expect.stringContaining('translateX'), false])
    finger(end, 200 + way)
    await settle()
  }
  await swipe(150)
  expect([place(), ...shown()], 'there is none before it').toEqual(['', '1甲'])
  await swipe(-150)
  expect(place()).toBe('translateX(-400px)')
  await rest()
  expect([place(), ...shown()]).toEqual(['', '2乙!'])
  // A cancelled pointer slides the question back out, even though the finger went as far as in the
  // swipe that succeeded.
  await swipe(-150, 'pointercancel')
  await rest()
  expect([place(), ...shown()], 'the system took the finger').toEqual(['', '2乙!'])
})

test('a toast appears at either end of the list, a jump isn’t reported as a move, and new questions don’t redraw the current one', async () => {
  const { pager, events, shown, toast, settle, rest, scroller } = await openPager()
  pager.go(-1)
  expect(toast()).toBe('已经是第一题')
  scroller.scrollTop = 300
  pager.jump(2)
  await settle()
  expect([...shown(), scroller.scrollTop]).toEqual(['3丙', 0])
  pager.go(1)
  expect(toast()).toBe('已经是最后一题')
  // Both entries come from the failed `go` calls, with step 0 and the question that stayed. The
  // jump adds none.
  expect(events).toEqual([
    ['甲', 0],
    ['丙', 0],
  ])

  const drawn = document.querySelector('p')
  pager.list.push(...items('丁'))
  await settle()
  // The same element, not just the same text: adding to the list must leave the key of the current
  // slide alone.
  expect(document.querySelector('p')).toBe(drawn)
  pager.go(1)
  await rest()
  expect(shown()).toEqual(['4丁!'])

  pager.go(-1)
  // Opening a new list drops the unfinished move to 丙 without reporting it, so the events stay at
  // three.
  pager.open(items('戊'))
  await rest()
  expect(shown()).toEqual(['1戊'])
  expect(events).toHaveLength(3)

  pager.open(items('己', '庚'), 1)
  // 庚 was last, so the index falls back from 1 to 0.
  pager.remove(pager.current!)
  await settle()
  expect(shown()).toEqual(['1己'])
})
