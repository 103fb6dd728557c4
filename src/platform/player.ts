import { createApp } from 'vue'
import { edition, insideApp } from '@/config/edition'
import { settings } from '@/config/settings'
import { type Player, type PlayerOptions, phoneHost } from './host'
import VideoFrame from './VideoFrame.vue'

/** A video of the cloud video service. `auth` is the authorization to play it. */
export interface CloudVideo {
  id: string
  auth: string
  /** Gets a new authorization to play the video, because each one is valid only for some minutes. */
  renew: () => Promise<string | undefined>
}

/**
 * A video in one or more definitions (picture qualities). `definitions` holds the address for each, by its name, like
 * "高清", or "" if there is only one. The player starts with the first one.
 */
export interface DefinedVideo {
  definitions: Record<string, string>
  /** Gets new addresses for the video, because the old ones may have expired. */
  renew?: () => Promise<Record<string, string> | undefined>
}

export type Source = { url: string } | DefinedVideo | CloudVideo

/**
 * Puts a player for a video into the element `box`. Returns nothing if the video comes from the cloud video service and
 * can't be played here: the phone offers no player for such videos, and the service's own player has no licence for
 * this site.
 */
export function createPlayer(
  box: HTMLElement,
  source: Source,
  options: PlayerOptions = {},
): Player | undefined {
  if ('id' in source) {
    const { playProtected } = phoneHost()
    if (playProtected) return playProtected(box, source, options)
    // The cloud video service's player is licensed only for the web edition's own site, not for use inside the app.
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
