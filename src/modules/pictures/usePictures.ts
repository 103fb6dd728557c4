import { computed, onBeforeUnmount, reactive, ref } from 'vue'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'
import { type Receiver, uploadPicture } from './uploadPicture'

export interface Picture {
  /** On this device: shown as a thumbnail. */
  path: string
  /** On the server. */
  url: string
}

interface Options extends Receiver {
  max?: number
  /** How many may be picked at once. */
  perPick?: number
  /** What the user reads while they are uploaded. */
  title?: string
}

/** The pictures of a form; each is uploaded as soon as it is chosen. `PictureTiles` shows them. */
export function usePictures({ max = 4, perPick = 1, title = '图片上传中...', ...receiver }: Options = {}) {
  const page = usePage()
  const pics = ref<Picture[]>([])
  const busy = ref(false)
  /** The form has been emptied so often. */
  let emptied = 0

  async function add(files: File[]) {
    if (busy.value) return
    busy.value = true
    const room = Math.min(perPick, max - pics.value.length)
    const form = emptied
    const endLoading = page.showLoading(title, { mask: true })
    const urls = await Promise.all(
      files.slice(0, room).map(async file => ({ file, url: (await uploadPicture(file, receiver)).url })),
    )
    endLoading()
    busy.value = false
    if (form !== emptied) return
    for (const { file, url } of urls) {
      if (url) pics.value.push({ path: URL.createObjectURL(file), url })
      else msg('上传失败请重试！')
    }
  }

  function deleteImg(picture: Picture) {
    pics.value = pics.value.filter(({ path }) => path !== picture.path)
    URL.revokeObjectURL(picture.path)
  }

  function clear() {
    emptied++
    for (const picture of pics.value) deleteImg(picture)
  }

  onBeforeUnmount(clear)

  return reactive({
    pics,
    /** Pictures are on their way: the form can't be sent without them. */
    busy,
    perPick,
    /** The add tile stands there. */
    isShow: computed(() => pics.value.length < max),
    /** The addresses as the server takes them. */
    urls: computed(() => pics.value.map(({ url }) => url).join(',')),
    add,
    deleteImg,
    clear,
  })
}

export type Pictures = ReturnType<typeof usePictures>
