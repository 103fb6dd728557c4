// Installs what is missing before the app can run: the packages, and with --chromium the browser for tests.
import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

process.chdir(fileURLToPath(new URL('..', import.meta.url)))

const run = (command, args) =>
  execFileSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32' })

const stamp = 'node_modules/.ready'
const lock = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex')
if (!existsSync(stamp) || readFileSync(stamp, 'utf8') !== lock) {
  run('npm', ['ci', '--no-fund', '--no-audit'])
  writeFileSync(stamp, lock)
}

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
