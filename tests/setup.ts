import { afterAll, afterEach, vi } from 'vitest'
import { closePage } from './openPage'

afterEach(async () => {
  await closePage()
  localStorage.clear()
  sessionStorage.clear()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

// By default, `vi.waitFor` gives up after a second. On a busy machine, loading a page's code may take longer.
const { waitFor } = vi
vi.waitFor = (check, options = { timeout: 10_000 }) => waitFor(check, options)

// Vue ends its warnings with the properties of all components around. Here, only the component's name is printed.
const { warn } = console
console.warn = (message, ...more) =>
  warn(message, ...(String(message).startsWith('[Vue warn]') ? more.slice(1, 2) : more))

// Stops all timeouts at the end of a test file. Some run on after their page has closed, like the one that counts a
// video's view, and would fire when the document no longer exists.
const timers: NodeJS.Timeout[] = []
const begin = globalThis.setTimeout
globalThis.setTimeout = Object.assign((...timer: Parameters<typeof begin>) => {
  const started = begin(...timer)
  timers.push(started)
  return started
}, begin)
afterAll(() => {
  for (const timer of timers) clearTimeout(timer)
})

// Frames load nothing in these tests, because their `src` always reads as empty. Loading itself must stay enabled, or
// else each frame would report an error. Tests can read a frame's address by `getAttribute('src')`.
Object.assign((window as any).happyDOM.settings, {
  disableIframePageLoading: false,
  enableIframePageLoading: true,
})
Object.defineProperty(HTMLIFrameElement.prototype, 'src', {
  get: () => '',
  set(this: HTMLIFrameElement, address: string) {
    this.setAttribute('src', address)
  },
})
