import type Aliplayer from 'aliyun-aliplayer'
import { version } from 'aliyun-aliplayer/package.json'
import { settings } from '@/config/settings'
import { loadCode } from '@/runtime/code'
import type { CloudVideo } from './player'

/** The controls that the player shows. Its error message isn't among them, since we show our own. */
const controls = [
  { name: 'bigPlayButton', align: 'cc' },
  { name: 'H5Loading', align: 'cc' },
  { name: 'infoDisplay' },
  { name: 'thumbnail' },
  {
    name: 'controlBar',
    align: 'blabs',
    children: [
      { name: 'progress', align: 'blabs', y: 44 },
      { name: 'playButton', align: 'tl', x: 15, y: 12 },
      { name: 'timeDisplay', align: 'tl', x: 10, y: 7 },
      { name: 'fullScreenButton', align: 'tr', x: 10, y: 12 },
      { name: 'setting', align: 'tr', x: 15, y: 12 },
      { name: 'volume', align: 'tr', x: 5, y: 10 },
    ],
  },
]

interface Options {
  cover?: string
  onFail: () => void
  onDefinition?: (label: string) => void
}

// Builds without a licence don't contain the player.
const loadPlayer = async () =>
  import.meta.env.VITE_VIDEO_LICENSE_KEY
    ? loadCode(() =>
        Promise.all([
          import('aliyun-aliplayer'),
          import('aliyun-aliplayer/build/skins/default/aliplayer-min.css'),
        ]),
      )
    : undefined

/**
 * How many elements were made for players so far. Each element's id contains its number, as a player finds its element
 * by the id.
 */
let places = 0

/** Plays a video of the cloud video service in `box`, by that service's own player. */
export function cloudStreamIn(box: HTMLElement, video: CloudVideo, { cover, onFail, onDefinition }: Options) {
  let player: Aliplayer | undefined
  let openings = 0
  let definition = ''

  /** Loads the video. From the second time on, it gets a new authorization first, as the old one soon expires. */
  async function open(plays = false) {
    close()
    const mine = openings
    const [code, playauth] = await Promise.all([
      loadPlayer().catch(() => undefined),
      mine === 1 ? video.auth : video.renew(),
    ])
    if (mine !== openings) return
    if (!code || !playauth) return onFail()
    const [{ default: Aliplayer }] = code
    const place = document.createElement('div')
    place.id = `cloud-video-${++places}`
    box.append(place)
    player = new Aliplayer({
      id: place.id,
      vid: video.id,
      playauth,
      encryptType: 1,
      license: settings.videoLicense,
      assetPrefix: `${location.origin}/assets/aliplayer-${version}`,
      // Older iPhones need this script to decrypt the video. It has to lie in the page's own folder.
      swScriptURL: `${location.origin}/aliplayer-worker-min.js`,
      cover,
      autoplay: plays,
      preload: false,
      width: '100%',
      height: '100%',
      language: 'zh-cn',
      skinLayout: controls,
    })
    player.on('error', () => mine === openings && onFail())
    player.on('sourceloaded', () => {
      definition ||= player!.getCurrentQuality().definition
    })
    player.on('settingSelected', ({ paramData: { type, text } }) => {
      if (type === 'quality') onDefinition?.(text)
    })
  }

  function close() {
    openings++
    player?.dispose()
    player = undefined
    box.replaceChildren()
  }

  return { open, close, definition: () => definition }
}
