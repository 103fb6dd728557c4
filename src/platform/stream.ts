import type Hls from 'hls.js'
import { loadCode } from '@/runtime/code'

const streamType = 'application/vnd.apple.mpegurl'

/**
 * Opens videos in a video element, where each new video replaces the last one. If the browser itself can't play streams
 * (.m3u8), a script plays them. To save data, the script fetches only the description of a stream until `load` is
 * called.
 */
export function streamFor(video: HTMLVideoElement, onFail: () => void) {
  let stream: Hls | undefined
  let opened: string | undefined

  /**
   * Opens the video at an address. Wait for the promise before you play it: for a stream, a script has to load first.
   */
  async function open(address: string) {
    const isPlain = !/\.m3u8(\?|$)/i.test(address) || !!video.canPlayType(streamType)
    endStream()
    if (isPlain) video.src = address
    // Removes the previous video, which would otherwise stay on screen until the script for streams has loaded.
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

  /** Takes the address away from the video element, which also stops it from loading more. */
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
