import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { type AddressInfo, createServer } from 'node:net'
import { createInterface } from 'node:readline'
import type { Readable } from 'node:stream'
import { setTimeout as pause } from 'node:timers/promises'
import { phone } from './browser'

// Drives WebKit, the engine of every iPhone. Debian's WebDriver server for it can't simulate touches, so each tap is
// sent as a click.

const driverPath = '/usr/bin/WebKitWebDriver'
const screenPath = '/usr/bin/Xvfb'

export const hasWebKit = () => existsSync(driverPath) && existsSync(screenPath)

const iphone =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.5 Mobile/15E148 Safari/604.1'

type Call = (method: 'GET' | 'POST' | 'DELETE', path: string, body?: object) => Promise<any>

async function freePort() {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  server.close()
  return port
}

/**
 * Mesa's software renderer crashes now and then if several threads draw a page. These settings leave only one thread.
 */
const oneDrawingThread = { WEBKIT_SKIA_ENABLE_CPU_RENDERING: '1', LP_NUM_THREADS: '0' }

async function startDriver(display: string) {
  const port = await freePort()
  const driver = spawn(driverPath, [`--port=${port}`], {
    stdio: 'ignore',
    env: { ...process.env, ...oneDrawingThread, DISPLAY: `:${display}`, GDK_BACKEND: 'x11' },
  })
  const call: Call = async (method, path, body) => {
    const answer = await fetch(`http://127.0.0.1:${port}${path}`, { method, body: JSON.stringify(body) })
    const { value } = (await answer.json()) as { value: any }
    if (value?.error) throw new Error(`${value.error}: ${value.message}`)
    return value
  }
  while (!(await call('GET', '/status').catch(() => false))) {
    if (driver.exitCode !== null) throw new Error(`${driverPath} has ended`)
    await pause(50)
  }
  return { driver, call }
}

/**
 * Runs in a page. Finds the last visible element that matches a selector or shows a text. Returns nothing while the
 * element moves or another one covers it, because a tap would miss it.
 */
async function findAtRest(wanted: string) {
  const isSelector = /^[.#[]/.test(wanted)
  const found = [...document.querySelectorAll<HTMLElement>(isSelector ? wanted : 'body *')].filter(
    element =>
      (isSelector || [...element.childNodes].some(node => node.nodeValue?.trim() === wanted)) &&
      element.checkVisibility({ visibilityProperty: true }),
  )
  const element = found.at(-1)?.closest<HTMLElement>('button, a, label') ?? found.at(-1)
  if (!element) return undefined
  const middle = () => {
    const { x, y, width, height } = element.getClientRects()[0] ?? new DOMRect()
    return [x + width / 2, y + height / 2] as const
  }
  const frame = () => new Promise(resolve => requestAnimationFrame(resolve))
  await frame()
  const [x, y] = middle()
  await frame()
  if (`${middle()}` !== `${[x, y]}`) return undefined
  if (element.contains(document.elementFromPoint(x, y))) {
    const check = ({ target }: MouseEvent) =>
      Object.assign(window, { isMissed: !element.contains(target as Node) })
    addEventListener('click', check, { capture: true, once: true })
    return element
  }
  element.scrollIntoView({ block: 'center' })
  return undefined
}

/** Opens WebKit in a window of a phone's size, on a virtual screen. */
export async function launchWebKit() {
  const screen = spawn(screenPath, ['-displayfd', '3', '-screen', '0', '1280x1024x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  const [display] = await once(createInterface(screen.stdio[3] as Readable), 'line')
  const { driver, call } = await startDriver(display)
  const { sessionId } = await call('POST', '/session', {
    capabilities: {
      alwaysMatch: {
        'webkitgtk:browserOptions': { args: ['--automation', '--full-screen', `--user-agent=${iphone}`] },
      },
    },
  })
  const ask: Call = (method, path, body) => call(method, `/session/${sessionId}${path}`, body)
  await ask('POST', '/window/rect', { x: 0, y: 0, ...phone })

  const execute = <Arg, Result>(fn: (arg: Arg) => Result, arg?: Arg): Promise<Awaited<Result>> =>
    ask('POST', '/execute/sync', { script: `return (${fn})(...arguments)`, args: [arg ?? null] })

  let isInFrame = false

  async function leaveFrame() {
    isInFrame = false
    await ask('POST', '/frame', { id: null })
  }

  /** Switches to the visible frame, in which all later calls then run. Returns false if there is none. */
  async function enterFrame() {
    await leaveFrame()
    const frame = await execute(() =>
      [...document.querySelectorAll('iframe')].find(({ offsetWidth }) => offsetWidth),
    )
    if (frame) await ask('POST', '/frame', { id: frame })
    isInFrame = !!frame
    return isInFrame
  }

  /** Runs a function in the page, or in the frame that was entered. */
  const run = async <Arg, Result>(fn: (arg: Arg) => Result, arg?: Arg) => {
    try {
      return await execute(fn, arg)
    } catch (error) {
      // The driver loses the frame when the page around it changes its own address. Then the frame is entered again.
      const isForgotten = isInFrame && `${error}`.includes('no such window')
      if (!isForgotten || !(await enterFrame())) throw error
      return execute(fn, arg)
    }
  }

  return {
    run,

    /**
     * Opens an address and waits for the new page. The driver alone returns too early if the old page changes its own
     * address at the same time.
     */
    async open(url: string) {
      await leaveFrame()
      await run(() => {
        Object.assign(window, { isLeft: true })
      })
      await ask('POST', '/url', { url })
      while (await run(() => 'isLeft' in window)) await pause(20)
    },

    enterFrame,
    leaveFrame,

    /**
     * Taps the last visible element that matches a selector or shows a text. The pause keeps the app from taking two
     * taps for a double tap.
     */
    async tap(target: string, timeout = 10_000) {
      await pause(300)
      for (const end = Date.now() + timeout; ; await pause(50)) {
        try {
          const element = await run(findAtRest, target)
          if (!element) throw new Error(`Nothing to tap: ${target}`)
          await ask('POST', `/element/${Object.values(element)[0]}/click`, {})
          // The tap misses if something that has just appeared pushes the element aside. If the tap has closed the
          // page, this check fails, and the tap counts as a hit.
          const isMissed = await run(() => 'isMissed' in window && window.isMissed).catch(() => false)
          if (!isMissed) return
          await pause(300)
          throw new Error(`Missed: ${target}`)
        } catch (error) {
          if (Date.now() > end) throw error
        }
      }
    },

    screenshot: async () => Buffer.from(await ask('GET', '/screenshot'), 'base64'),

    async close() {
      await ask('DELETE', '').catch(() => {})
      driver.kill()
      screen.kill()
    },
  }
}
