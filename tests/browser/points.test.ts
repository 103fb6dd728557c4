/*
 * Plays three long visits against the sample server: a search by photo, the purchase of an exam
 * point, and an invitation to a study group. Each is one chain of taps in which later checks rest
 * on what earlier steps changed on the server, so the steps can't be reordered. The last one needs
 * two users at once and therefore opens a second browser context beside the shared page. Reads
 * that don't wait by themselves, such as counts and lists of texts, come after a wait for
 * something that shows the page is ready.
 */
import { expect, test } from 'vitest'
import { phone } from '../../scripts/browser'
import { userRecord, users } from '../../server/users'
import { context, drag, onTop, open, origin, page, shown } from './phone'

test('the text of a photographed question can be corrected, and the search finds all questions with it', async () => {
  await open('/pages/serch2/serch2')
  await onTop('拍照识别搜索·搜题快人一步').tap()
  // The wait is set up before the taps that open the camera, because the event isn't repeated for
  // late listeners. It is awaited only after them.
  const camera = page.waitForEvent('filechooser')
  await page.getByText('下次不再提示').tap()
  await page.getByText('我知道了').tap()
  // A screenshot of the page itself serves as the photo, so there is text in it to read.
  await (await camera).setFiles({ name: 'a.png', mimeType: 'image/png', buffer: await page.screenshot() })
  const field = page.locator('textarea').first()
  await expect.poll(() => field.inputValue()).not.toBe('')
  const read = await field.inputValue()
  await onTop('立即搜索').tap()
  // The text as read is searched unchanged, and the first hit must have it marked as a whole.
  await expect.poll(() => page.locator('article mark').first().textContent()).toBe(read)

  // The user has chosen not to see the hint again, so the camera now opens at once.
  const again = page.waitForEvent('filechooser')
  await page.getByLabel('拍照搜索').tap()
  await again

  await field.fill('护理')
  await onTop('立即搜索').tap()
  await onTop('已显示10条').waitFor()
  const hits = page.locator('article')
  for (let i = 0; i < 3; i++) {
    // The last hit is looked up anew in each round, so every round scrolls to the end of a list
    // that may have grown.
    await hits.last().scrollIntoViewIfNeeded()
    await page.waitForTimeout(200)
  }
  await onTop('没有更多了').waitFor()
  const stems = await hits.locator('h2').allTextContents()
  expect(stems.length).toBeGreaterThan(20)
  // A set drops duplicates, so equal sizes mean that no question was loaded twice from one page to
  // the next.
  expect(new Set(stems).size).toBe(stems.length)
  expect(await hits.filter({ has: page.locator('mark', { hasText: '护理' }) }).count()).toBe(stems.length)

  // The "<" has to be treated as text. Taken for markup, it would swallow what follows it, and the
  // mark would not hold the whole query.
  await field.fill('PaO2<P')
  await onTop('立即搜索').tap()
  await onTop('已显示1条').waitFor()
  expect(await hits.textContent()).toContain('A.PaO2<PaCO2，Ⅱ型呼吸衰竭')
  expect(await hits.locator('mark').allTextContents()).toEqual(['PaO2<P'])
})

test('an exam point is found, bought in part with the balance, and stands on the study tab', async () => {
  await open('/pages/study/study')
  await onTop('考点').tap()
  await page.locator('.entry').first().waitFor()

  await open('/pages/serch/serch')
  await page.locator('input[type=search]').fill('补钾')
  await page.getByRole('button', { name: '搜索' }).tap()
  await page.locator('.hit').first().waitFor()
  await page.locator('.hit').first().tap()
  await expect.poll(shown).toBe('#/pages/point/point?id=806')
  /** How far below the top of the screen the text of the exam point begins, in px. */
  const lineOfCut = () =>
    page.locator('.frame:visible .text').evaluate(text => text.getBoundingClientRect().top)
  // A trial tap scrolls the button into view without pressing it. The real tap then scrolls no
  // further, so the two measurements can be compared.
  await onTop('点击查看全文').tap({ trial: true })
  const beforeSale = await lineOfCut()
  await onTop('点击查看全文').tap()
  await page.getByRole('switch', { name: '积分抵扣' }).tap()
  await onTop(/^当前有\d+积分，使用了\d+积分$/).waitFor()
  // Switches the points off again and pays a part with the balance instead.
  await page.getByRole('switch', { name: '积分抵扣' }).tap()
  await page.getByRole('switch', { name: '余额抵扣' }).tap()
  await page.locator('.amount').fill('12')
  await onTop('去支付').tap()
  await page.getByText('支付成功', { exact: true }).tap()
  await onTop(/人·已阅读$/).waitFor()
  expect(shown()).toBe('#/pages/point/point?id=806')
  expect(await onTop('点击查看全文').count()).toBe(0)
  // Buying unfolds the text, but its beginning may move by less than 2 px, so that readers don't
  // lose their place.
  expect(Math.abs((await lineOfCut()) - beforeSale)).toBeLessThan(2)

  await onTop('下一篇').tap()
  await onTop('胸腔闭式引流瓶破了怎么办').first().waitFor()
  await onTop('点击查看全文').tap()
  // This point is unlocked by sharing it instead of paying, and the same line of readers shows
  // that it is open.
  await page.getByText('我要分享').tap()
  await page.getByRole('button', { name: '微信好友' }).tap()
  await page.getByRole('button', { name: '分享', exact: true }).tap()
  await onTop(/人·已阅读$/).waitFor()

  await page.locator('.frame:visible').getByLabel('首页').tap()
  await page.locator('nav.bar').getByText('学习', { exact: true }).tap()
  await onTop('考点').tap()
  const rows = page.locator('.frame:visible .entry')
  // Reading all texts doesn't wait, so the row of the purchase has to be there first. The newest
  // point stands on top: the shared one, then the bought one.
  await rows.filter({ hasText: '小儿腹泻的补液原则' }).first().waitFor()
  const entries = await rows.allTextContents()
  expect(entries[0]).toContain('胸腔闭式引流瓶破了怎么办')
  expect(entries[1]).toContain('小儿腹泻的补液原则')
})

test('a friend who follows an invitation is in the study group at once, can remind the others and can leave', async () => {
  const founder = users.find(({ token }) => token === 'second-user')!
  const own = await context.browser()!.newContext({ viewport: phone, hasTouch: true, isMobile: true })
  // The script runs before those of the page, so the app finds the founder signed in from its very
  // start.
  await own.addInitScript(user => localStorage.setItem('app:user', user), JSON.stringify(userRecord(founder)))
  const other = await own.newPage()
  await other.goto(`${origin}/app/#/pages/group/group`)
  await other.getByLabel('修改信息').tap()
  await other.getByLabel('小组名').fill('上岸加油站一二三四五六七八')
  await other.getByLabel('宣言').fill('一个也不能少')
  await other.getByText('保存').tap()
  // Names of roles match in part, so the first ten of the thirteen characters typed are enough to
  // find the heading.
  await other.getByRole('heading', { name: '上岸加油站一二三四五' }).waitFor()
  await own.close()

  // The friend comes in by the id of the founder alone and is listed as a member without a further
  // tap.
  await open(`/pages/group/group?sid=${founder.id}`)
  await onTop('上岸加油站一二三四五').first().waitFor()
  await onTop('一个也不能少').waitFor()
  await onTop('小林同学').waitFor()
  await onTop('一键提醒').tap()
  await onTop('已提醒小组成员完成每日一练').waitFor()
  await page.locator('.wall button').nth(1).tap()
  await page.getByText('千题同行').waitFor()
  // A drag of 240 px to the left turns to the next badge, and the tap near the top of the screen
  // closes the view.
  await drag([300, 420], [60, 420])
  await page.getByText('渐入佳境').waitFor()
  await page.touchscreen.tap(195, 60)
  await page.getByText('渐入佳境').waitFor({ state: 'hidden' })

  await page.getByLabel('退出小组').tap()
  await page.getByRole('dialog').getByText('退出小组').tap()
  await onTop('还差1人组队成功').waitFor()
  expect(shown()).toBe('#/pages/group/group')
})
