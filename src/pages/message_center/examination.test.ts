/*
 * Checks the exam guide and its calculator, which compares the years of work with the years that a
 * degree requires. `open` lays extra fields over a common answer, so a test can add an address or
 * take the list of degrees away. `choose` goes through a picker as a user would, and most steps
 * rely on it.
 */
import { expect, test } from 'vitest'
import { back } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'

const lists = ['0', '3', '10'].map(year => ({ name: `学历${year}`, year }))

const open = (url: string, info = {}) =>
  openPage(`/pages/message_center/${url}`, {
    answers: { 'message/process': { info: { basic_name: '主管护师', lists, ...info } } },
  })

type OpenPage = Awaited<ReturnType<typeof open>>

/** Chooses an option in the calculator. `field` 0 is the education, 1 the years of work. */
async function choose(page: OpenPage, field: number, option: string) {
  page.root.querySelectorAll<HTMLElement>('dd button')[field]!.click()
  await page.settle()
  await page.tap(option)
  await page.tap('确认')
}

test('the calculator needs education and years of work, and its result changes with them', async () => {
  const page = await open('examination')
  await page.tap('.open')
  expect(page.text()).toContain('主管护师')
  await choose(page, 1, '<1年')
  await page.tap('开始测算')
  expect(page.toast()).toBe('请选择学历/学位')
  await choose(page, 0, '学历0')
  await page.tap('开始测算')

  const results = []
  for (const [education, years] of [
    ['学历0', '<1年'],
    ['学历3', '2年'],
    ['学历3', '3年'],
    ['学历10', '9年'],
    ['学历10', '10年及以上'],
  ] as const) {
    await choose(page, 0, education)
    await choose(page, 1, years)
    results.push(page.root.querySelector('footer b')?.textContent)
  }
  // The requirement is met when the years reach the number of the degree: for 3, two years fail
  // and three pass; for 10, nine fail and "10年及以上" passes. The result follows each choice without
  // another tap on 开始测算.
  expect(results).toEqual(['符合', '不符合', '符合', '不符合', '符合'])

  await page.tap('查看详细条件')
  expect(page.opened()).toBe('/pages/message_center/examination_detail?type=0')
  back()
  await page.settle()
  await page.tap('重新测算')
  // Starting over clears both fields. With the education chosen again, the missing years are what
  // the page asks for.
  await choose(page, 0, '学历3')
  await page.tap('开始测算')
  expect(page.toast()).toBe('请选择工作年限')
})

test('the exam stages show even if the server sends no list of degrees; the calculator then keeps asking for a degree', async () => {
  const page = await open('examination', { apply_time: '1月6日', lists: null })
  expect(page.text()).toMatch(/1月6日\s*报名方式/)
  await page.tap('.open')
  await page.tap('请选择学历/学位')
  // With null for the list the picker has nothing to offer, and confirming it must not count as a
  // choice.
  await page.tap('确认')
  await page.tap('开始测算')
  expect(page.toast()).toBe('请选择学历/学位')
})

test('the guide opens the address of the score inquiry unchanged, and only if it is a web address', async () => {
  const inquiry_name = '查分网站'
  for (const [inquiry_url, opened] of [
    ['https://example.com/scores?a=1', 'https://example.com/scores?a=1'],
    ['javascript:alert(1)', '/pages/message_center/examination_detail?type=4'],
    ['', '/pages/message_center/examination_detail?type=4'],
  ]) {
    const page = await open('examination_detail?type=4', { inquiry_url, inquiry_name })
    await page.tap(inquiry_name)
    // For an address that isn't a web address the tap goes nowhere, so the page itself is still
    // the one on top.
    expect(page.opened()).toBe(opened)
  }
})
