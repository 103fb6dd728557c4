import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { type Browser, chromium } from 'playwright-core'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome', 'msedge']
const places = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
]

/**
 * Looks for Chromium: first at CHROMIUM_PATH, then in the folders of PATH, then in the usual places, and last where
 * Playwright installs it.
 */
export function findChromium(): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const isThere = (path: string) => path && existsSync(path)
  const found = [
    process.env.CHROMIUM_PATH ?? '',
    ...folders.flatMap(folder => names.map(name => join(folder, name))),
    ...places,
  ].find(isThere)
  // On some systems, `executablePath` throws, because Playwright has no Chromium for them.
  return found ?? [chromium.executablePath()].find(isThere)
}

export const phone = { width: 390, height: 844 }

export async function launchBrowser(): Promise<Browser> {
  const executablePath = findChromium()
  if (!executablePath) throw new Error('Chromium is missing: `node scripts/ready.mjs --chromium` installs it')
  return chromium.launch({
    executablePath,
    // In other locales, Chromium saves a file with a Chinese name as "download".
    env: { ...process.env, LC_ALL: 'C.UTF-8' },
    args: [
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      '--disable-quic',
    ],
  })
}
