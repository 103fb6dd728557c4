import { createApp } from 'vue'
import { edition, insideApp } from '@/config/edition'
import { settings } from '@/config/settings'
import { type Player, type PlayerOptions, phoneHost } from './host'
import VideoFrame from './VideoFrame.vue'

/** Held by the cloud video service. */
export interface CloudVideo {
  id: string
  auth: string
  /** Gets another authorization, as one lasts for minutes only. */
  renew: () => Promise<string | undefined>
}

/** Its addresses by definition; the first one is played. */
export interface DefinedVideo {
  definitions: Record<string, string>
  /** Gets them anew, as they may expire. */
  renew?: () => Promise<Record<string, string> | undefined>
}

export type Source = { url: string } | DefinedVideo | CloudVideo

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
      : 'url' in source
        ? { definitions: { '': source.url } }
        : source),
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
