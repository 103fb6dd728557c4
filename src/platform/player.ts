import { createApp } from 'vue'
import { edition, insideApp } from '@/config/edition'
import { settings } from '@/config/settings'
import { phoneHost } from './host'
import VideoFrame from './VideoFrame.vue'

/** Held by the cloud video service. */
export interface CloudVideo {
  id: string
  auth: string
  /** Gets another authorization, as one lasts for minutes only. */
  renew: () => Promise<string | undefined>
}

export type Source =
  | { url: string }
  /** Addresses by definition; the first one is played. */
  | { definitions: Record<string, string> }
  | CloudVideo

export interface PlayerOptions {
  cover?: string
  /** Without a tap. */
  autoplay?: boolean
  /** Seconds: where to go on. */
  from?: number
  /** Seconds of a trial, which ends there, however one gets that far. */
  limit?: number
  /** It came to rest by itself or by the user's hand. */
  onPause?: () => void
  /** At the end of the video or of the trial. */
  onEnded?: () => void
  onDefinition?: (label: string) => void
  /** Puts a control there that leads on. */
  onNext?: () => void
}

export interface Player {
  /** Seconds. */
  position(): number
  /** The one that it began with; "": there is only one. */
  definition(): string
  /** Whether it was playing until now; `onPause` doesn't hear of it. */
  pause(): boolean
  /** Nothing is heard of it any more. */
  end(): void
}

/** Puts a video into `box`, ready to be played. Nothing: it can't be played here. */
export function createPlayer(
  box: HTMLElement,
  source: Source,
  options: PlayerOptions = {},
): Player | undefined {
  if ('id' in source) {
    const { playProtected } = phoneHost()
    if (playProtected) return playProtected(box, source, options)
    // The licence names the web edition's site, not that of the app.
    if (!settings.videoLicense || edition() === 'app' || insideApp()) return undefined
  }
  const place = document.createElement('div')
  place.style.height = '100%'
  box.append(place)
  const root = createApp(VideoFrame, {
    ...('id' in source
      ? { cloudVideo: source }
      : { definitions: 'url' in source ? { '': source.url } : source.definitions }),
    ...options,
  })
  const { position, definition, pause } = root.mount(place) as unknown as Player
  return {
    position,
    definition,
    pause,
    end() {
      root.unmount()
      place.remove()
    },
  }
}
