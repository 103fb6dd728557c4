import { reactive, shallowRef, watch } from 'vue'
import type { CloudVideo } from '@/platform/player'
import { $http, apis, recordOf } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { onHide, onUnload } from '@/runtime/page'
import type { MediaKind, QuestionItem } from './questions'

export interface MediaItem {
  kind: MediaKind
  /** The URL of the file. For a protected video, its id. */
  address: string
  label: string
}

/** A video with an `address`, or a protected video with an `id`, which can play once the server has sent `auth`. */
interface Video extends Partial<CloudVideo> {
  address?: string
}

type Labels = { [kind in MediaKind]?: string | false }
const stemLabels: Labels = { 1: '查看图片', 2: '查看音频', 3: '查看视频', 4: '查看视频' }
const analysisLabels: Labels = { 2: '音频解析', 3: '视频解析', 4: '视频解析' }

interface Options {
  kinds?: MediaKind[]
  /** Whether a question's analysis has a button that opens its picture. By default, only its sound or video has one. */
  analysisPicture?: boolean
  /** Returns the question on screen. When another question appears, the sound stops. */
  question?: () => QuestionItem | undefined
}

/**
 * Opens the pictures, sounds and videos of questions. `MediaLayer` shows the pictures and videos. `kinds`: only files
 * of these kinds are offered. `MediaKind` tells what the numbers mean.
 */
export function useMedia({ kinds = [1, 2, 3, 4], analysisPicture, question }: Options = {}) {
  let sound: HTMLAudioElement | undefined
  /** The item whose sound is playing. */
  const heard = shallowRef<MediaItem>()

  const itemOf = (labels: Labels, kind: MediaKind, address = ''): MediaItem | undefined => {
    const label = labels[kind]
    return label && address && kinds.includes(kind) ? { kind, address, label } : undefined
  }

  const isHeard = ({ address, label }: MediaItem) =>
    address === heard.value?.address && label === heard.value.label

  function preview(address = '') {
    media.picture = address
  }

  async function play(item: MediaItem) {
    const mine = new Audio(item.address)
    sound = mine
    // Browsers also pause a sound by themselves, at its end or during a phone call. The button then has to offer to
    // play the sound again.
    mine.onpause = () => sound === mine && stop()
    try {
      await mine.play()
      if (sound === mine) heard.value = item
    } catch (error) {
      if ((error as Error).name !== 'AbortError') msg('音频播放失败')
    }
  }

  function stop() {
    sound?.pause()
    sound = undefined
    heard.value = undefined
  }

  async function playProtected(id: string) {
    media.video = { id }
    const renew = async () =>
      recordOf(await $http<{ auth: string }>(apis.exam_video_auth, { video_id: id }), 'auth')?.auth
    const auth = await renew()
    if (media.video?.id !== id) return
    media.video = auth ? { id, auth, renew } : undefined
  }

  /** Opens a picture or video, or plays a sound. If that sound is already playing, it stops instead. */
  function show(item: MediaItem) {
    const { kind, address } = item
    const ends = isHeard(item)
    stop()
    if (ends) return
    if (kind === 1) preview(address)
    else if (kind === 2) play(item)
    else if (kind === 3) media.video = { address }
    else playProtected(address)
  }

  const media = reactive({
    picture: '',
    video: undefined as Video | undefined,
    ofStem: ({ iv_type, img_video }: QuestionItem) => itemOf(stemLabels, iv_type, img_video),
    ofAnalysis: ({ file_type, analyze_file }: QuestionItem) =>
      itemOf({ ...analysisLabels, 1: analysisPicture && '图片解析' }, file_type, analyze_file),
    isHeard,
    preview,
    show,
    stop,
  })
  if (question) watch(question, stop)
  onHide(stop)
  onUnload(stop)
  return media
}

export type Media = ReturnType<typeof useMedia>
