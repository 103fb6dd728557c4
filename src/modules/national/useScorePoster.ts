import { nextTick, reactive, ref, shallowRef } from 'vue'
import { paintBoard, pictureOf } from '@/components/poster/drawPoster'
import { type Answer, recordOf } from '@/request/api'
import { usePage } from '@/runtime/page'
import { useReload } from '@/runtime/reload'
import { posterBoard, type ScoreRecord } from './posterBoard'

/** The score of a national exam as a picture to save and pass on. `ScorePoster` shows it. */
export function useScorePoster(request: () => Promise<Answer<{ info?: ScoreRecord }>>) {
  const page = usePage()
  const canvas = shallowRef<HTMLCanvasElement>()
  const info = shallowRef<ScoreRecord>()
  /** The finished picture. Until then, and where it can't be made, the canvas stands there. */
  const picture = ref('')

  const load = useReload(
    async () => recordOf(await request(), 'poster', 'avatar', 'username', 'er_code')?.info || undefined,
    answer => {
      info.value = answer
      draw(answer)
    },
    { once: true },
  )

  async function draw(record: ScoreRecord) {
    await nextTick()
    const sheet = canvas.value
    // The page was left before the answer came.
    if (!sheet) return
    const { clientWidth, clientHeight } = page.scroller!
    const board = posterBoard(record, clientWidth, clientHeight)
    if (await paintBoard(sheet, board)) picture.value = pictureOf(sheet)
    else await paintBoard(sheet, board, { readable: false })
  }

  return reactive({ load, info, canvas, picture })
}

export type Poster = ReturnType<typeof useScorePoster>
