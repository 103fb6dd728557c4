/*
 * Drives `useReload` in a small page whose requests the test answers by hand, in an order it
 * chooses. Each request adds its `resolve` to `answers`, so a place in that array is the number of
 * the request. The page's text shows both the taken value and `state`.
 */
import { expect, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { openPage } from '../../tests/openPage'
import { type Reload, useReload } from './reload'
import { back, push } from './stack'

test('an answer counts until something newer is asked or done, and what is there survives a failure', async () => {
  const answers: ((answer?: string) => void)[] = []
  let load!: Reload
  const Shown = defineComponent(() => {
    const shown = ref('nothing')
    load = useReload<string>(
      () => new Promise(resolve => answers.push(resolve)),
      answer => {
        if (answer === 'odd') throw new TypeError('no such field')
        shown.value = answer
      },
    )
    return () => h('p', `${shown.value}, ${load.state}`)
  })
  const page = await openPage('/pages/index/index', {
    pages: {
      './pages/index/index.vue': async () => ({ default: Shown }),
      './pages/me/medal.vue': async () => ({ default: { render: () => null } }),
    },
  })
  const answer = async (place: number, text?: string) => {
    answers[place]!(text)
    await page.settle()
    return page.text()
  }
  const comeBack = async () => {
    push('/pages/me/medal')
    await page.settle()
    back()
    await page.settle()
  }

  // Nothing has loaded yet, so `touch` returns early and answer 0 still counts.
  load.touch()
  expect(await answer(0)).toContain('nothing, failed')
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  load.reload()
  expect(await answer(1, 'odd')).toContain('nothing, failed')
  expect(error).toHaveBeenCalledOnce()
  load.reload()
  await page.settle()
  expect(page.text()).toContain('nothing, loading')
  // Coming back sends request 3 while 2 is still open; 2 then answers last and is dropped.
  await comeBack()
  expect(await answer(3, 'second')).toContain('second, loaded')
  expect(await answer(2, 'first')).toContain('second')
  await comeBack()
  expect(await answer(4)).toContain('second, loaded')
  await comeBack()
  // `touch` raises `latest`, so request 5 no longer matches it and "late" is ignored.
  load.touch()
  expect(await answer(5, 'late')).toContain('second')
})
