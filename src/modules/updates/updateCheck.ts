import { settings } from '@/config/settings'
import { freeOnReturn, openStore, platform, runningVersion } from '@/platform/device'
import { downloadPackage, installPackage, installResources } from '@/platform/packages'
import { $http, apis } from '@/request/api'
import { confirm, msg, showLoading, toast } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'

/**
 * What the server answers when the app asks for a newer version. These fields stand beside `code`, not inside `data`.
 */
interface UpdateAnswer {
  update?: boolean | number | string
  /** What the update contains. 1: the whole app, 2: only new resources, which are its pages and scripts. */
  type?: number
  content?: string
  force_type?: number | string
  url?: string
}

let checking: Promise<void> | undefined
/** Whether the user has asked for the running check for a new version, and so waits for its result. */
let awaited = false

/**
 * Checks for a new version. `manual`: the user asked for this in the settings, so they are also told if there is none.
 */
export function checkForUpdate(manual = false): Promise<void> {
  awaited ||= manual
  checking ??= check().finally(() => {
    checking = undefined
    awaited = false
  })
  return checking
}

async function check(): Promise<void> {
  const version_no = await runningVersion()
  const quiet = !awaited
  const answer = await $http(
    apis.version_index,
    { type: platform() === 'ios' ? 2 : 1, version_no },
    { type: 'post', quiet },
  )
  if (answer?.code !== 1) {
    // This check has failed without a message, but the user has asked for a check meanwhile. So it runs again, and now
    // the user is told if it fails.
    if (quiet && awaited) await check()
    return
  }
  const { update: isNew, type, content, force_type, url = '' } = answer as UpdateAnswer
  if (!Number(isNew)) {
    if (awaited) toast('当前已是最新版本', { duration: 2000 })
    return
  }
  const forced = Number(force_type) === 1
  const agreed = async () =>
    (await confirm({ title: '新的版本已发布', text: content, cancel: !forced })) === 'ok'

  if (Number(type) === 1 && (await agreed())) {
    if (forced) install(() => updatePackage(url))
    else if (platform() === 'android' && !openStore(`market://details?id=${settings.storePackage}`))
      msg('当前环境无法打开应用商店')
  }
  if (Number(type) === 2 && (awaited ? await agreed() : forced)) install(() => updateResources(url))
}

/** Installs only one update at a time: a check in the settings may find an update that is being downloaded already. */
const { busy, alone: install } = oneAtATime()

/**
 * Downloads and installs a new version of the whole app, and shows how far the download is. On iPhones, only the App
 * Store can do this, so the user is told to go there.
 */
async function updatePackage(url: string) {
  if (platform() === 'ios') return msg('请前往苹果商店下载更新')
  let endLoading = showLoading('正在下载')
  const say = (title: string) => {
    endLoading()
    endLoading = showLoading(title)
  }
  const loaded = await downloadPackage(url, (state, part) => {
    if (state === 'connected') say('已连接到服务器')
    if (state === 'receiving') say(`  正在下载${Math.floor(part * 100)}%  `)
  })
  endLoading()
  if (!loaded) return msg('更新失败-03')
  if (loaded.status !== 200) return msg('更新失败-02')
  toast('下载完成', { icon: 'success', duration: 1000 })
  if (!(await freeOnReturn(busy, installPackage(loaded.file)))) msg('安装失败-01')
}

/** Downloads and installs new resources (pages and scripts of the app), without showing any progress. */
async function updateResources(url: string) {
  const loaded = await downloadPackage(url)
  if (loaded?.status === 200) await installResources(loaded.file)
}
