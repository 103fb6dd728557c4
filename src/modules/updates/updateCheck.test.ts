/*
 * Exercises the update check from request to installation, both through the app's own start and
 * return and through direct calls of `checkForUpdate`. Canned answers decide which update the
 * server offers, and a fake `window.phoneHost` records what reaches the phone. Since that host is
 * a global, each test that sets it also deletes it again.
 */
import { expect, test, vi } from 'vitest'
import { settings } from '@/config/settings'
import { checkForUpdate } from '@/modules/updates/updateCheck'
import type { PhoneHost } from '@/platform/host'
import { held } from '../../../tests/held'
import { openPage } from '../../../tests/openPage'

const week = 604_800_000
const check = 'version/index'

test('the app checks for updates at each start, and again when the user comes back to it after a week', async () => {
  vi.useFakeTimers({ now: 1_800_000_000_000, toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  // The stored time lies far ahead of the faked clock, yet the start must check all the same and
  // replace it with now plus a week. The first return then sends nothing, so the count stays at 1.
  const { sent, storage, settle } = await openPage('/pages/index/index', {
    storage: { appCheckUpload: 9e15 },
  })
  const comeBack = async () => {
    document.dispatchEvent(new Event('visibilitychange'))
    vi.advanceTimersByTime(200)
    await settle()
  }
  await comeBack()
  expect(sent(check)).toHaveLength(1)
  expect(sent(check)[0]!.fields).toEqual({ type: 1, version_no: '1.0.0' })
  expect(storage.get('appCheckUpload')).toBe(1_800_000_000_000 + week)
  vi.setSystemTime(1_800_000_000_000 + week + 1000)
  await comeBack()
  // The return just before has sent the second request and moved the due time on by a week, so
  // this one must stay silent.
  await comeBack()
  expect(sent(check)).toHaveLength(2)
  // Without a stored time, a return to the app doesn't count as overdue: the total remains 2.
  storage.clear()
  await comeBack()
  expect(sent(check)).toHaveLength(2)
})

const whole = { code: 1, update: 1, type: 1, content: '新题库', url: '/package' }
const resources = { ...whole, type: 2 }

// The last two columns are the expected toast and the dialog's `cancel`: true if the user may
// decline, false if the dialog has no such button, undefined if no dialog opens. The text '0' has
// its own row because it is truthy in JavaScript and means "nothing new" only after `Number`.
test.each([
  ['the user asked, and nothing is new', true, { code: 1 }, '当前已是最新版本', undefined],
  ['the app asked, and nothing is new', false, { code: 1, update: 0 }, undefined, undefined],
  [
    'the app asked, and nothing is new (sent as text)',
    false,
    { ...whole, update: '0' },
    undefined,
    undefined,
  ],
  ['the user asked, and the server refuses', true, { code: 0, msg: '维护中' }, '维护中', undefined],
  ['a new version of the app', false, whole, undefined, true],
  ['a new version of the app that must be installed', false, { ...whole, force_type: '1' }, undefined, false],
  ['the user asked, and only some files are new', true, resources, undefined, true],
  ['the app asked, and only some files are new', false, resources, undefined, undefined],
  ['an unknown kind of update', true, { ...whole, type: 3 }, undefined, undefined],
])(
  'a check for updates shows the right message or question: %s',
  async (_, manual, answer, toast, cancel) => {
    const page = await openPage('/pages/index/index', { edition: 'web', answers: { [check]: answer } })
    checkForUpdate(manual)
    await page.settle()
    expect(page.toast()).toBe(toast)
    expect(page.dialog()?.cancel).toBe(cancel)
    // Declining must never reach the host, not even in the forced row, where any answer but 'ok'
    // stops the installation.
    const download = vi.fn()
    window.phoneHost = { download }
    page.dialog()?.answer('cancel')
    await page.settle()
    delete window.phoneHost
    expect(download).not.toHaveBeenCalled()
  },
)

test('a failed check for updates is reported only if the user asked for a check, even if an automatic one was running already', async () => {
  const checks = held()
  const page = await openPage('/pages/index/index', {
    edition: 'web',
    answers: { [check]: checks.answer },
  })
  // Fails the request that was held last and returns the title of the error dialog, if one has
  // opened.
  const fail = async () => {
    checks.waiting.pop()!('offline')
    await page.settle()
    return page.dialog()?.title
  }
  checkForUpdate()
  await page.settle()
  expect(await fail()).toBeUndefined()
  checkForUpdate()
  // The automatic request has to go out before the user asks. Otherwise `awaited` would already be
  // true when `check` works out `quiet`, and the silent failure followed by a second, reported
  // attempt wouldn't occur.
  await page.settle()
  checkForUpdate(true)
  expect(await fail()).toBeUndefined()
  expect(await fail()).toBe('出错啦！')
})

test('two checks for updates at once send one request and download once, and the user who asked for a check sees the result', async () => {
  const download = vi.fn(async () => ({ status: 200, file: '/tmp/x' }))
  // The wider type `object` lets later steps put answers of another shape under the same key.
  const answers = { [check]: { ...whole, force_type: 1 } as object }
  const page = await openPage('/pages/index/index', { edition: 'web', answers })
  window.phoneHost = { download, installPackage: async () => true }
  checkForUpdate()
  checkForUpdate(true)
  await page.settle()
  page.dialog()!.answer('ok')
  await page.settle()
  expect(page.dialog()).toBeUndefined()
  expect(download).toHaveBeenCalledExactlyOnceWith('/package', expect.anything())
  expect(page.toast()).toBe('下载完成')

  answers[check] = { code: 1 }
  // The automatic call comes first, but both share one promise, and `awaited` is read again after
  // the answer. So the user's call still brings up the toast.
  checkForUpdate()
  checkForUpdate(true)
  await page.settle()
  expect(page.toast()).toBe('当前已是最新版本')

  answers[check] = whole
  const openStore = vi.fn()
  // This update isn't forced, so 'ok' leads to the store instead of a download. The first phone
  // can open the store; the second has no `openStore`, which must end in the message.
  for (const phone of [{ openStore }, {}]) {
    window.phoneHost = phone
    checkForUpdate()
    await page.settle()
    page.dialog()!.answer('ok')
    await page.settle()
  }
  delete window.phoneHost
  expect(openStore).toHaveBeenCalledExactlyOnceWith(`market://details?id=${settings.storePackage}`)
  expect(page.toast()).toBe('当前环境无法打开应用商店')
})

test('a forced update of the app’s resources is installed without asking the user, and the app restarts', async () => {
  const phone = {
    system: 'ios' as const,
    download: vi.fn(async () => ({ status: 200, file: '/tmp/x' })),
    installResources: vi.fn(async () => true),
    restart: vi.fn(),
  }
  // Nobody has asked for this check, so `forced` alone decides and the question is skipped. Unlike
  // a whole package, which `updatePackage` refuses on iPhones, resources are installed there too.
  const page = await openPage('/pages/index/index', {
    edition: 'web',
    answers: { [check]: { ...resources, force_type: 1 } },
  })
  window.phoneHost = phone
  checkForUpdate()
  await page.settle()
  delete window.phoneHost
  // In the request, 2 stands for the iPhone platform; in the answer, `type: 2` stands for
  // resources.
  expect(page.sent(check).at(-1)!.fields.type, 'the resources of iPhones').toBe(2)
  expect(phone.installResources).toHaveBeenCalledWith('/tmp/x')
  expect(phone.restart).toHaveBeenCalledOnce()
  expect(page.dialog()).toBeUndefined()
})

test('a forced update shows what is new, and a package that failed to download isn’t installed', async () => {
  const installPackage = vi.fn()
  const told: unknown[] = []
  const download: PhoneHost['download'] = async (_, { onState }) => {
    // The share is rounded down: 0.456 must read 45%, not 46%. The loading text is noted after
    // each report because the next one replaces it.
    for (const part of [0.1, 0.456]) {
      onState!('receiving', part)
      told.push(page.loading())
    }
    // A file comes back even with status 404, so the status has to be what prevents the
    // installation.
    return { status: 404, file: '/tmp/x' }
  }
  const answers = { [check]: { ...whole, force_type: 1 } }
  const page = await openPage('/pages/index/index', { edition: 'web', answers })
  window.phoneHost = { download, installPackage }
  checkForUpdate()
  await page.settle()
  expect(page.dialog()?.text).toBe('新题库')
  page.dialog()!.answer('ok')
  await page.settle()
  delete window.phoneHost
  expect(told).toEqual([expect.stringContaining('10%'), expect.stringContaining('45%')])
  expect([page.toast(), page.loading()]).toEqual(['更新失败-02', undefined])
  expect(installPackage).not.toHaveBeenCalled()
})
