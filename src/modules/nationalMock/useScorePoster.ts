import { nextTick, reactive, ref, shallowRef } from 'vue'
import { paintBoard, pictureOf } from '@/components/poster/drawPoster'
import { type Http, recordOf, type ServerAnswer } from '@/request/api'
import { type Reload, useReload } from '@/request/reload'
import { usePage } from '@/runtime/page'
import { posterBoard, type ScoreRecord } from './posterBoard'

/** The score of a national exam as a picture to save and pass on. `ScorePoster` shows it. */
export function useScorePoster(ask: (request: Http) => Promise<ServerAnswer<{ info?: ScoreRecord }>>) {
  const page = usePage()
  const canvas = shallowRef<HTMLCanvasElement>()
  const info = shallowRef<ScoreRecord>()
  /** The finished picture. Until it is there, or if it can't be made, the page shows the canvas. */
  const picture = ref('')

  const load: Reload = useReload(
    async request => recordOf(await ask(request), 'poster', 'avatar', 'er_code')?.info || undefined,
    answer => {
      info.value = answer
      draw(answer).catch(error => {
        console.error(error)
        load.state = 'failed'
      })
    },
    { once: true, renews: false },
  )

  async function draw(record: ScoreRecord) {
    await nextTick()
    const target = canvas.value
    // There is no canvas if the user left the page before the server sent the data for the poster.
    if (!target) return
    const { clientWidth, clientHeight } = page.scroller!
    const board = posterBoard(record, clientWidth, clientHeight)
    if (await paintBoard(target, board)) picture.value = pictureOf(target)
    else await paintBoard(target, board, { readable: false })
  }

  return reactive({ load, info, canvas, picture })
}

export type Poster = ReturnType<typeof useScorePoster>
