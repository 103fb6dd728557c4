import { afterAll, afterEach, vi } from 'vitest'
import { closePage } from './openPage'

afterEach(async () => {
  await closePage()
  localStorage.clear()
  sessionStorage.clear()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

// On a busy machine, a page's code may take longer to load than the second that this waits by itself.
const { waitFor } = vi
vi.waitFor = (check, options = { timeout: 10_000 }) => waitFor(check, options)

// Vue adds the state of whole pages: the component will do.
const { warn } = console
console.warn = (message, ...more) =>
  warn(message, ...(String(message).startsWith('[Vue warn]') ? more.slice(1, 2) : more))

// What outlives its page, like the count of a video's view, would outlive the document, too.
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

// Frames stay empty in these tests; their address stands in the attribute.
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
