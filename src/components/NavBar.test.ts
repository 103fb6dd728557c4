/*
 * Counts the title bars that are really in the document, for one page and for two stacked ones,
 * and reads the titles of pages that may draw a bar themselves.
 */
import { expect, test } from 'vitest'
import { push } from '@/runtime/stack'
import { openPage } from '../../tests/openPage'

test('a page has one title bar with its current title, and a back button even if it is the only page', async () => {
  await import('@/pages/test/samples/NavBar.vue')
  const { root, tap, settle, stack } = await openPage('/pages/test/test?part=NavBar')
  // Looks in both places where a bar can stand, so a second bar for the same page would make the
  // list longer.
  const bars = () =>
    [...root.querySelectorAll('.frame > header, .bar-place > header')].map(
      bar => bar.querySelector('h1')?.textContent,
    )
  expect(bars()).toEqual(['溪禾职考'])
  await tap('换标题')
  expect(bars()).toEqual(['第三章 循环系统疾病的护理'])

  push('/pages/test/test')
  await settle()
  // The lower page stays in the document with its bar. The new bar has no `h1`, hence `undefined`.
  expect(bars()).toEqual(['第三章 循环系统疾病的护理', undefined])
  await tap('.frame:last-of-type [aria-label=返回]')
  expect(stack()).toHaveLength(1)
  // With no page left below, the button opens the home page instead.
  await tap('[aria-label=返回]')
  expect(stack()).toEqual(['/pages/index/index'])
})

test.each([
  ['/pages/setting/setting', '设置'],
  ['/pages/study/study', '学习中心'],
  ['/pages/serch/serch', '搜索'],
])('the title bar of %s shows "%s", even if the page draws its own bar', async (url, title) => {
  const { root } = await openPage(url)
  expect(root.querySelector('header h1')?.textContent).toBe(title)
})
