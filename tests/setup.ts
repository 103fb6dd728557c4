import { afterEach, vi } from 'vitest'
import { closePage } from './openPage'

afterEach(async () => {
  await closePage()
  localStorage.clear()
  sessionStorage.clear()
  vi.useRealTimers()
  vi.restoreAllMocks()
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
