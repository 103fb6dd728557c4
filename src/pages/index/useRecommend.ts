import { reactive, ref } from 'vue'
import type { ProductItem } from '@/modules/courses/productCard'
import { apis, type Http, recordOf } from '@/request/api'
import { usePage } from '@/runtime/page'
import { useSection } from './useSection'

interface HomeInfo {
  /** Id of the exam subject; empty if the user has chosen none. */
  id?: number
  title?: string
  day_num?: number
  done_num?: number
  /** Percentage of questions answered correctly. */
  correct_rate?: number
  msg?: string
  /**
   * The picture and the link of the advert that pops up when the page opens. `index_type` 0: it does so each time, else
   * only if the picture is new.
   */
  index_img?: string
  index_type?: number
  index_url?: string
}

interface Banner {
  type: number
  image: string
  url: string
}

export interface VideoCard {
  id: number
  cover_url: string
  description: string
  avatar: string
  nickname: string
  user_id: number
  view_num: number
}

interface HomeAnswer {
  info: HomeInfo
  banner?: Banner[]
  courses?: ProductItem[]
  goods?: ProductItem[]
  videos?: VideoCard[]
}

const homeBanner = 5
const figures = ['day_num', 'done_num', 'correct_rate'] as const

/**
 * Loads the data of the section "推荐" (recommended). `hear` gets the server's `info` each time all of the data has
 * loaded, up to the first time that it names the user's exam subject.
 */
export function useRecommend(hear: (info: HomeInfo) => void) {
  const { query } = usePage()
  const home = ref<HomeAnswer>({ info: {} })
  /** The banner on screen. It stays the same even if the server later sends another one. */
  const banner = ref<Banner>()

  const askHome = async (request: Http) =>
    recordOf(await request<HomeAnswer>(apis.index, { basic_id: query.basic_id ?? '' }))

  const section = useSection(
    () => !!home.value.info.id,
    async request => {
      const isFirst = !home.value.info.id
      const answer = await askHome(request)
      if (!answer?.info) return false
      home.value = answer
      banner.value ??= answer.banner?.find(({ type }) => type === homeBanner)
      if (isFirst) hear(answer.info)
      return true
    },
    async request => {
      const info = (await askHome(request))?.info
      if (!info) return undefined
      return () => {
        for (const name of figures) home.value.info[name] = info[name] ?? home.value.info[name]
      }
    },
  )

  function finish(card: ProductItem) {
    home.value.courses = home.value.courses?.filter(other => other !== card)
  }

  return reactive({ home, banner, ...section, finish })
}

export type Recommend = ReturnType<typeof useRecommend>
