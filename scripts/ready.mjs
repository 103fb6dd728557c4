// Installs what is missing before the app can run: the packages, and with --chromium the browser for tests.
import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

process.chdir(fileURLToPath(new URL('..', import.meta.url)))

const run = (command, args) =>
  execFileSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32' })

const json = path => JSON.parse(readFileSync(path, 'utf8'))

const isInstalled = ([path, { version, optional }]) => {
  if (!path || optional) return true
  try {
    return json(`${path}/package.json`).version === version
  } catch {
    return false
  }
}

if (!Object.entries(json('package-lock.json').packages).every(isInstalled))
  run('npm', ['ci', '--no-fund', '--no-audit'])

if (process.argv.includes('--chromium')) {
  const hasChromium = () => {
    try {
      execFileSync(process.execPath, ['--import', 'tsx', 'scripts/findBrowser.ts'], { stdio: 'ignore' })
      return true
    } catch {
      return false
    }
  }
  if (!hasChromium()) {
    const sudo = process.getuid?.() === 0 ? [] : ['sudo']
    const install = (...command) => run([...sudo, ...command][0], [...sudo, ...command].slice(1))
    if (existsSync('/usr/bin/apt-get')) {
      install('apt-get', 'update')
      install('apt-get', 'install', '-y', 'chromium', 'fonts-noto-cjk')
    } else if (existsSync('/usr/bin/dnf')) {
      install('dnf', 'install', '-y', 'chromium', 'google-noto-sans-cjk-fonts')
    }
    if (!hasChromium()) {
      console.error('The browser tests need Chromium. Install it, or name it in CHROMIUM_PATH.')
      process.exit(1)
    }
  }
}
