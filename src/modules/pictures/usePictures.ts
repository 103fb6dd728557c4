import { computed, onBeforeUnmount, reactive, ref } from 'vue'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { usePage } from '@/runtime/page'
import { type Receiver, uploadPicture } from './uploadPicture'

interface Picture {
  /** The address on this device, for the thumbnail. */
  path: string
  /** The picture's address on the server. */
  url: string
}

interface Options extends Receiver {
  max?: number
  /** How many pictures the user may choose at once. */
  perPick?: number
  /** The text shown during an upload. */
  title?: string
}

/** The pictures of a form; each is uploaded as soon as it is chosen. `PictureTiles` shows them. */
export function usePictures({ max = 4, perPick = 1, title = '图片上传中...', ...receiver }: Options = {}) {
  const page = usePage()
  const list = ref<Picture[]>([])
  const { busy, alone } = oneAtATime()
  /** How often the form has been emptied. If this number rises during an upload, the uploaded pictures are dropped. */
  let emptied = 0

  const add = (files: File[]) =>
    alone(async () => {
      const room = Math.min(perPick, max - list.value.length)
      const form = emptied
      const endLoading = page.showLoading(title, { mask: true })
      const uploaded = await Promise.all(
        files.slice(0, room).map(async file => ({ file, url: (await uploadPicture(file, receiver)).url })),
      )
      endLoading()
      if (form !== emptied) return
      if (files.length > room) msg(`一次最多选择${room}张图片`)
      for (const { file, url } of uploaded) {
        if (url) list.value.push({ path: URL.createObjectURL(file), url })
        else msg('上传失败请重试！')
      }
    })

  function remove(picture: Picture) {
    list.value = list.value.filter(({ path }) => path !== picture.path)
    URL.revokeObjectURL(picture.path)
  }

  function clear() {
    emptied++
    for (const picture of list.value) remove(picture)
  }

  onBeforeUnmount(clear)

  return reactive({
    list,
    /** true: pictures are being uploaded, so the form can't be sent yet. */
    busy,
    perPick,
    hasRoom: computed(() => list.value.length < max),
    /** The addresses of the uploaded pictures, joined by "," as the server expects them. */
    urls: computed(() => list.value.map(({ url }) => url).join(',')),
    add,
    remove,
    clear,
  })
}

export type Pictures = ReturnType<typeof usePictures>
