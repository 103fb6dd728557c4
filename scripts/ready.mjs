// Installs what is missing before the app can run: the packages, and with --chromium and --webkit the browsers for
// tests. With --port it first checks that the server's port is free.
import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { fileURLToPath } from 'node:url'

process.chdir(fileURLToPath(new URL('..', import.meta.url)))

if (process.argv.includes('--port')) {
  const port = Number(process.env.PORT ?? 5173)
  await new Promise(resolve => {
    const server = createServer()
    server.on('error', ({ code, message }) => {
      console.error(code === 'EADDRINUSE' ? `Port ${port} is taken; choose another with PORT=…` : message)
      process.exit(1)
    })
    server.listen(port, () => server.close(resolve))
  })
}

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
  run('npm', ['ci', '--include=dev', '--no-fund', '--no-audit'])

/** Runs commands that install something. If one fails, for example without a network, it prints why and goes on. */
const install = (...commands) => {
  try {
    for (const [command, ...args] of commands) run(command, args)
  } catch (error) {
    console.error(error.message)
  }
}
const asRoot = (...command) => (process.getuid?.() === 0 ? command : ['sudo', ...command])
const installDebian = (...names) =>
  install(asRoot('apt-get', 'update'), asRoot('apt-get', 'install', '-y', ...names))
const isDebian = existsSync('/usr/bin/apt-get')

const hasChromium = () => {
  try {
    execFileSync(process.execPath, ['--import', 'tsx', 'scripts/hasChromium.ts'], { stdio: 'ignore' })
    return true
  } catch {
    return false
  }
}

const hasChineseFont = () => {
  try {
    return execFileSync('fc-list', [':lang=zh']).length > 0
  } catch {
    return false
  }
}

if (process.argv.includes('--chromium')) {
  if (isDebian && !hasChineseFont()) installDebian('fonts-noto-cjk')
  if (!hasChromium()) {
    if (isDebian) installDebian('chromium')
    else if (existsSync('/usr/bin/dnf'))
      install(asRoot('dnf', 'install', '-y', 'chromium', 'google-noto-sans-cjk-fonts'))
    // Ubuntu, macOS and Windows, for example, have no package of it.
    if (!hasChromium()) {
      install(['npx', 'playwright-core', 'install-deps', 'chromium'])
      install(['npx', 'playwright-core', 'install', '--no-shell', 'chromium'])
    }
    if (!hasChromium()) {
      console.error('The browser tests need Chromium. Install it, or name it in CHROMIUM_PATH.')
      process.exit(1)
    }
  }
}

const hasWebKit = () => ['WebKitWebDriver', 'Xvfb'].every(name => existsSync(`/usr/bin/${name}`))
if (process.argv.includes('--webkit') && !hasWebKit()) {
  if (isDebian) installDebian('webkit2gtk-driver', 'xvfb')
  if (!hasWebKit()) console.warn('WebKit is missing: the tests "in WebKit" are skipped.')
}
