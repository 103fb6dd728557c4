import type Hls from 'hls.js'
import { loadCode } from '@/runtime/code'

const streamType = 'application/vnd.apple.mpegurl'

/**
 * Puts addresses into a video element, one in place of the other. Of a stream only the description is fetched until
 * `load` is called. A script plays streams where the browser can't.
 */
export function streamFor(video: HTMLVideoElement, onFail: () => void) {
  let stream: Hls | undefined
  let opened: string | undefined

  /** Ends when the element knows the address. */
  async function open(address: string) {
    const isPlain = !/\.m3u8(\?|$)/i.test(address) || !!video.canPlayType(streamType)
    endStream()
    if (isPlain) video.src = address
    // Otherwise the last video stays on screen until the script has come.
    else if (video.hasAttribute('src')) empty()
    opened = address
    if (isPlain) return
    const code = await loadCode(() => import('hls.js/light')).catch(() => undefined)
    if (address !== opened || stream) return
    if (!code) return onFail()
    const { default: Hls } = code
    stream = new Hls({ autoStartLoad: false })
    stream.on(Hls.Events.ERROR, (_, { fatal }) => fatal && onFail())
    stream.loadSource(address)
    stream.attachMedia(video)
  }

  function endStream() {
    stream?.destroy()
    stream = undefined
    opened = undefined
  }

  /** Without an address the element also stops loading. */
  function empty() {
    video.removeAttribute('src')
    video.load()
  }

  function close() {
    endStream()
    empty()
  }

  return { open, load: () => stream?.startLoad(), close }
}
