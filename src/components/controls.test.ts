/*
 * Tests the shared controls one by one, each as the content of an open page, so that the page
 * stack and the events of the page are there as in the app. `show` plays the part of the parent
 * component: it passes the properties, writes updates back into them as `v-model` would, and
 * records the other events a test asks for. The tests act through the helpers of `openPage`, then
 * compare `props`, `told`, the stack or the elements.
 */
import { expect, test, vi } from 'vitest'
import { type Component, h, reactive } from 'vue'
import AnswerInvitation from '@/modules/notes/AnswerInvitation.vue'
import { emptyPages, openPage } from '../../tests/openPage'
import BarChart from './BarChart.vue'
import NavBar from './NavBar.vue'
import PickerSheet from './PickerSheet.vue'
import PicturePreview from './PicturePreview.vue'
import ProgressSlider from './ProgressSlider.vue'
import Prompt from './Prompt.vue'
import PosterPopup from './poster/PosterPopup.vue'
import QuantityField from './QuantityField.vue'
import RateBar from './RateBar.vue'
import RetryLine from './RetryLine.vue'
import RulesPopup from './RulesPopup.vue'
import SearchBar from './SearchBar.vue'
import SearchField from './SearchField.vue'
import ShareHint from './ShareHint.vue'
import ShareMenu from './ShareMenu.vue'
import ShareNote from './ShareNote.vue'
import SwipeRow from './SwipeRow.vue'
import TabBar from './TabBar.vue'
import TabRow from './TabRow.vue'
import TeacherPopup from './TeacherPopup.vue'
import TimeLeft from './TimeLeft.vue'
import ToTop from './ToTop.vue'

const blank = '/pages/setting/rich-text'

/**
 * Opens a page with only this component. `told` lists the events it has emitted, `props` holds its current properties.
 */
async function show(component: Component, given: Record<string, unknown> = {}, events: string[] = []) {
  const told: unknown[][] = []
  const props = reactive({ ...given })
  // Every given property gets an update listener, whether or not the component emits that update.
  // This is how a test sees that a pop-up has closed itself: its `show` turns false.
  const models = Object.keys(given).map(name => [
    `onUpdate:${name}`,
    (value: unknown) => {
      props[name] = value
    },
  ])
  // Vue takes a listener for `choose` under the name `onChoose`. Events that aren't listed in
  // `events` go unrecorded. Each entry holds the name and then the arguments, like `['choose',
  // 1]`.
  const heard = events.map(name => [
    `on${name[0]!.toUpperCase()}${name.slice(1)}`,
    (...values: unknown[]) => told.push([name, ...values]),
  ])
  // `props` must be spread inside this function. Only then does Vue notice that the page depends
  // on it and render again when a test changes a property, as the countdown tests do.
  const render = () => h(component, { ...props, ...Object.fromEntries([...models, ...heard]) })
  const page = await openPage(blank, {
    pages: { ...emptyPages, [`.${blank}.vue`]: async () => ({ default: { render } }) },
  })
  return { ...page, told, props }
}

test('a quantity can be typed or changed by its buttons, and stays between 1 and 999', async () => {
  const { tap, type, props } = await show(QuantityField, { modelValue: 2 })
  const [less, more] = ['[aria-label=减少]', '[aria-label=增加]']
  const seen: unknown[] = []
  // The 2 drops to 1 and stays there at the next tap, then rises to 2. From "1x5" only the digits
  // count, which makes 15, then 14 by the button. The 1000 is lowered to 999.
  for (const act of [
    () => tap(less),
    () => tap(less),
    () => tap(more),
    () => type('input', '1x5'),
    () => tap(less),
    () => type('input', '1000'),
  ]) {
    await act()
    seen.push(props.modelValue)
  }
  expect(seen).toEqual([1, 1, 2, 15, 14, 999])
})

test('a prompt reports which button was tapped, and stays open after "确定" if `staysOpen` is set', async () => {
  const question = { show: true, text: '确定删除吗？' }
  for (const [button, event, staysOpen] of [
    ['取消', 'cancel', false],
    ['确定', 'confirm', false],
    ['确定', 'confirm', true],
  ] as const) {
    const { tap, told, props } = await show(Prompt, { ...question, staysOpen }, ['cancel', 'confirm'])
    await tap(button)
    // The prompt closes itself by an update of `show`, so `show` ends up equal to `staysOpen`. The
    // comparison with `[[event]]` also rules out a second event from the same tap.
    expect([told, props.show]).toEqual([[[event]], staysOpen])
  }
})

test('a search field removes blanks around its text, and its clear button empties it', async () => {
  const { type, tap, root, told, props } = await show(SearchField, { modelValue: '' }, ['search', 'clear'])
  await type('input', ' 心电图 ')
  root.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
  // `splice(0)` returns the events so far and empties the list, so the last check sees only what
  // the clear button caused. The text isn't part of the event; the parent has it from the model.
  expect([props.modelValue, told.splice(0)]).toEqual(['心电图', [['search']]])
  await tap('[aria-label=清空]')
  expect([props.modelValue, told]).toEqual(['', [['clear']]])
})

test.each([
  ['微信好友', 'friend'],
  ['微信朋友圈', 'moments'],
  ['复制', 'copy'],
  ['取消分享', undefined],
])('in the share menu, a tap on "%s" chooses the target "%s"', async (name, target) => {
  const { tap, told } = await show(ShareMenu, {}, ['chosen'])
  await tap(name)
  // Cancelling emits the same event, but without a target, so a parent has to expect `undefined`.
  expect(told).toEqual([['chosen', target]])
})

test('the buttons of a title bar lead back to the given page or home, and its search field reports the text', async () => {
  const backTo = '/pages/me/me'
  const config = { backTo, backBy: 'switchTab', search: '搜索考点' }
  const { tap, type, root, told, stack } = await show(NavBar, { config }, ['search', 'clear'])
  await type('input', '休克')
  root.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
  await tap('[aria-label=清空]')
  // Unlike `SearchField`, the title bar has no model here: it sends the text along with `search`
  // and empties its input by itself.
  expect([told, root.querySelector('input')!.value]).toEqual([[['search', '休克'], ['clear']], ''])
  await tap('[aria-label=返回]')
  // With `switchTab`, the target is the only page on the stack, not one more page on top.
  expect(stack()).toEqual([backTo])
  // The tap above has left the page with the bar, so the home button needs a new one.
  const other = await show(NavBar, { config })
  await other.tap('[aria-label=首页]')
  expect(other.stack()).toEqual(['/pages/index/index'])
})

test.each<[string, Component, string, string]>([
  ['the arrow beside a search field', SearchBar, '[aria-label=返回]', '/pages/index/index'],
  ['the invitation to answer', AnswerInvitation, '邀请你回答', '/pages/message_center/question'],
  ['a tab', TabBar, '技能提升', '/pages/tabbar/skill'],
  ['the last tab', TabBar, '我的', '/pages/me/me'],
])('%s opens its page', async (_, component, button, url) => {
  const page = await show(component)
  // Hides the bar of the page itself, which can have a button with the label 返回 too. The tap is
  // meant for the arrow of the component.
  page.top().hasBar.value = false
  await page.settle()
  await page.tap(button)
  // Compares only the topmost page, so it doesn't matter whether the old page was replaced or
  // stays below.
  expect(page.stack().at(-1)).toBe(url)
})

test('only "联系老师" calls the teacher', async () => {
  // Records the addresses that are assigned to `location.href` and keeps the test from really
  // going there.
  const call = vi.spyOn(location, 'href', 'set').mockImplementation(() => {})
  const { tap, props } = await show(TeacherPopup, { show: true, phone: '02588' })
  await tap('取消')
  expect([props.show, call.mock.calls]).toEqual([false, []])
  // "取消" has closed the pop-up, so it must be shown again before the other button can be tapped.
  props.show = true
  await tap('button.van-button--primary')
  expect(call.mock.calls).toEqual([['tel:02588']])
})

test('an enlarged picture can be saved by its menu, and is closed by a tap', async () => {
  const savePicture = vi.fn(async () => true)
  window.phoneHost = { savePicture }
  const { tap, root, settle, props } = await show(PicturePreview, { modelValue: '/files/a.png' })
  const picture = root.querySelector('.van-image-preview')!
  picture.dispatchEvent(new Event('contextmenu', { bubbles: true }))
  await settle()
  await tap('保存图片')
  // The component was given a path, but hands over a complete address with the origin of the page.
  expect(savePicture).toHaveBeenCalledWith(`${location.origin}/files/a.png`)
  delete window.phoneHost
  await tap('.van-image-preview')
  // The model is the address of the picture, and an empty one means that no picture is open.
  expect(props.modelValue).toBe('')
})

test.each<[string, Component, Record<string, unknown>, string, boolean]>([
  ['a picker by "取消"', PickerSheet, { columns: [{ text: '护士', value: 1 }] }, '取消', false],
  [
    'a poster by its cross',
    PosterPopup,
    { src: '/a.png', width: 600, height: 900 },
    '[aria-label=关闭]',
    false,
  ],
  ['rules by their button', RulesPopup, { title: '积分规则' }, '确定', false],
  ['a note on sharing by any tap', ShareNote, {}, '.words', false],
  ['a hint at the menu by any tap', ShareHint, {}, '.hint', false],
  ['a hint that only its page can close, by no tap', ShareHint, { closable: false }, '.hint', true],
])('how the user closes a pop-up: %s', async (_, component, given, button, stays) => {
  const { tap, props } = await show(component, { ...given, show: true })
  await tap(button)
  // `stays` is the value that `show` has after the tap. It is true only for the hint with
  // `closable: false`, which ignores the tap that closes the other hint.
  expect(props.show).toBe(stays)
})

test('a row of tabs shows the count of each tab, and reports which tab was tapped', async () => {
  const given = { names: ['未使用', '已使用', '已过期'], counts: [4, 0, 7], current: 0 }
  const { root, tap, told } = await show(TabRow, given, ['choose'])
  // A count of 0 isn't shown, so the second tab has only its name.
  expect([...root.querySelectorAll('nav button')].map(({ textContent }) => textContent)).toEqual([
    '未使用4',
    '已使用',
    '已过期7',
  ])
  await tap('已使用')
  expect(told).toEqual([['choose', 1]])
})

test('the columns of a chart are as high as their share of the largest value, and a tap on one reports its item', async () => {
  // One value is a number and the other a text, and the chart must compare both as numbers: 10 is
  // the largest and gets 100%, and 5 gets 50%.
  const list = [
    { id: 1, X: '周一', Y: 5 },
    { id: 2, X: '周二', Y: '10' },
  ]
  const { root, tap, told } = await show(BarChart, { list }, ['select'])
  const bars = [...root.querySelectorAll<HTMLElement>('main .bar')]
  expect(bars.map(({ style }) => style.height)).toEqual(['50%', '100%'])
  await tap('[aria-label=周二]')
  expect(told).toMatchObject([['select', { id: 2 }]])
})

test('a progress bar is filled up to its percentage', async () => {
  const { root } = await show(RateBar, { percent: 35 })
  expect(root.querySelector<HTMLElement>('main i i')!.style.width).toBe('35%')
})

test('a slider reports the position where it was released', async () => {
  const colors = { trackColor: '', doneColor: '', rimColor: '', thumbColor: '' }
  const given = { value: 30, thickness: 4, thumbSize: 20, ...colors }
  const { root, told } = await show(ProgressSlider, given, ['changed'])
  const slider = root.querySelector('.slider')!
  // The box starts at 0 and is 100 wide, so `clientX` 70 means the position 70.
  slider.getBoundingClientRect = () => new DOMRect(0, 0, 100, 20)
  slider.setPointerCapture = () => {}
  for (const [type, clientX] of [
    ['pointerdown', 50],
    ['pointermove', 70],
    ['pointerup', 70],
  ] as const)
    slider.dispatchEvent(new PointerEvent(type, { clientX }))
  // Pressing at 50 and moving to 70 emit nothing. Only the release does, and only once.
  expect(told).toEqual([['changed', 70]])
})

test('a tap on the retry line loads everything again that has failed on the page', async () => {
  const { tap, top, told } = await show(RetryLine, {}, ['retry'])
  const others = vi.fn()
  top().on('retry', others)
  await tap('button.again')
  // One tap has two effects: the component emits `retry` to its parent, and the page passes
  // `retry` with `false` to whoever listens there.
  expect([told.length, others.mock.calls]).toEqual([1, [[false]]])
})

test('a tap on a row that was swiped open only closes it, and the next tap counts as usual', async () => {
  const open = vi.fn()
  const row = {
    default: () => h('p', { class: 'row', onClick: open }, '护理学'),
    actions: () => h('button', '删除'),
  }
  const { tap, root, settle } = await show(() => h(SwipeRow, {}, row))
  // Focus that moves into the actions opens the row, too, so the test needs no touch movements.
  root.querySelector('.actions')!.dispatchEvent(new Event('focusin', { bubbles: true }))
  await settle()
  await tap('.row')
  // The first tap must not reach the `onClick` of the content, or closing a row would also open
  // its item.
  expect(open).not.toHaveBeenCalled()
  await tap('.row')
  expect(open).toHaveBeenCalledOnce()
})

test('the hours of a countdown include its days, and a new time restarts it', async () => {
  const slot = ({ hours, minute }: Record<string, unknown>) => `${hours}:${minute}`
  // `show` passes no slots, so this small component wraps the countdown and adds one. It hands on
  // `ms`, so a change of `props.ms` still gets through.
  const { text, props, settle } = await show(
    ({ ms }: { ms: number }) => h(TimeLeft as Component, { ms }, { default: slot }),
    {
      ms: 90_000_000,
    },
  )
  // 90,000,000 ms are 25 hours, which appear as 25 and not as a day and one hour. Likewise, the
  // 120,000 ms below are two minutes.
  expect(text()).toContain('25:00')
  props.ms = 120_000
  await settle()
  expect(text()).toContain('00:02')
})

test('a countdown reports its end once, and again only after it was given new time', async () => {
  const { props, settle, told } = await show(TimeLeft, { ms: 5 }, ['end'])
  const ends: number[] = []
  // The first 5 equals the value already set and changes nothing, so only the original countdown
  // ends. Then -1 and -2 bring no new time and report nothing. The second 5 runs out and makes it
  // two, and the final 0 adds none.
  for (const ms of [5, -1, -2, 5, 0]) {
    props.ms = ms
    await settle()
    // Real timers run here, and 20 ms leave enough room for a countdown of 5 ms to end.
    await new Promise(resolve => setTimeout(resolve, 20))
    ends.push(told.length)
  }
  expect(ends).toEqual([1, 1, 1, 2, 2])
})

test('on a page that is scrolled far down, a button leads back to the top', async () => {
  const { root, tap, settle } = await show(ToTop)
  const main = root.querySelector('main')!
  main.scrollTop = 1300
  // The component learns of the position from this event, so it is sent by hand after `scrollTop`
  // was set.
  main.dispatchEvent(new Event('scroll'))
  await settle()
  await tap('[aria-label=回到顶部]')
  // Polls, as the way back up may take a few steps.
  await vi.waitFor(() => expect(main.scrollTop).toBe(0))
})
