import { computed, ref } from 'vue'
import type { Article } from '@/modules/articles/ArticleRow.vue'
import { studyChanged } from '@/modules/study/studyChanged'
import { $http, $quiet, apis, recordOf, refused } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { useReload } from '@/request/reload'
import { msg } from '@/runtime/feedback'
import { onReachBottom, usePage } from '@/runtime/page'
import { push } from '@/runtime/stack'
import { serverNow } from '@/utils/clock'

export interface ExamPointArticle {
  id: number
  title: string
  image?: string
  /** The whole text as HTML, even if the user hasn't unlocked the article. */
  content: string
  read_num: number
  price: string | number
  /** The current price, which is lower than `price` during a discount. */
  real_price: string | number
  /** When the discount ends, as Unix time in seconds; 0: there is no discount */
  discount_time: number
  score: number
  mine_score: number
  buy_status: 0 | 1
  /**
   * Whether sharing unlocks the article. 0: no, only paying does. 1: yes. Above 1: no, but the app still tells users to
   * get the article by sharing it.
   */
  share_status: number
  /** Whether the user has got the points for reading the article to its end; 0: not yet */
  read_status: number
  /** Despite its name, the id of the next article. */
  last_id?: number | ''
}

interface Answer {
  info?: ExamPointArticle
  lists?: Article[]
  /** The rules for earning points, as HTML. */
  rule?: string
}

/**
 * The article on screen. The user can go on to the next article before the server has answered a request about this
 * one, like the request to unlock it. Such a late answer doesn't change the next article.
 */
export function useArticle() {
  const page = usePage()
  const { id, pid = 0 } = page.query
  const info = ref<ExamPointArticle>()
  const related = ref<Article[]>([])
  const rule = ref('')
  /** How many ms the discount still lasted when the article was loaded; 0: there is no discount. */
  const discountLeft = ref(0)
  const revealed = ref(false)
  /**
   * The ids of the articles that the user has unlocked by sharing. If the server sent such an article just before that,
   * it still arrives as locked. Because of this list, the page shows it as unlocked all the same.
   */
  const unlocked = new Set<number>()
  /** The id of the article that the user wants to see: the one on screen or, while the next one loads, the next one. */
  const wanted = ref<number | string | undefined>(id)

  const load = useReload(
    async request => {
      const asked = wanted.value
      // `pid` is the id of the user who shared the link. The server expects it as `sid` when an article is first
      // loaded, and as `pid` when the same article is loaded again.
      const sharer = info.value?.id === asked ? { pid } : { sid: pid }
      const answer = recordOf(await request<Answer>(apis.materialInfo, { id: asked, ...sharer }), 'rule')
      if (answer?.info) return answer
      if (wanted.value === asked) wanted.value = info.value?.id ?? id
      return undefined
    },
    answer => {
      const article = answer.info!
      const isOther = article.id !== info.value?.id
      discountLeft.value = Math.max(0, 1000 * (Number(article.discount_time) || 0) - serverNow())
      if (unlocked.has(article.id)) article.buy_status = 1
      info.value = article
      related.value = answer.lists ?? []
      rule.value = answer.rule ?? ''
      wanted.value = article.id
      if (!isOther) return
      revealed.value = false
      page.scrollTo(0)
    },
  )

  const isFree = computed(() => !(Number(info.value?.real_price) > 0))
  const isBought = computed(() => info.value?.buy_status === 1)

  const isLoadingNext = computed(() => !!info.value && wanted.value !== info.value.id)

  /** Called when the user taps "下一篇" (next article). Despite its name, `last_id` is the id of that article. */
  function goNext() {
    if (!info.value?.last_id) return
    wanted.value = info.value.last_id
    load.reload()
  }

  /**
   * Keeps the article on screen, because the user has just done something with it. If the next article is already
   * loading, it won't be shown when it arrives.
   */
  function stay() {
    if (!isLoadingNext.value) return
    wanted.value = info.value!.id
    load.touch()
  }

  const buy = () => push(`/pages/point/purchase?id=${info.value!.id}`)

  const certain = makeCertain<[id: number]>(
    load.renew,
    id => info.value?.id === id && info.value.buy_status === 1,
  )

  /** Tells the server that the article was shared, if that unlocks it. */
  async function unlock({ id, share_status, buy_status }: ExamPointArticle) {
    if (share_status !== 1 || buy_status !== 0) return
    const res = await certain($http(apis.materialShare, { id }, { type: 'post' }), id)
    // Sharing may add the article to the study lists, so they are loaded again, unless the server has refused. If its
    // response was lost on the way, it may still have unlocked the article.
    if (!refused(res)) studyChanged()
    if (res?.code !== 1) return
    unlocked.add(id)
    if (info.value?.id === id) info.value.buy_status = 1
  }

  /** Users get points for reading a free or unlocked article to its end, but only once for each article. */
  onReachBottom(async () => {
    const article = info.value
    if (article?.read_status !== 0 || !(isBought.value || isFree.value)) return
    const res = await $quiet<{ score?: number }>(
      apis.materialReadAction,
      { id: article.id },
      { type: 'post' },
    )
    const score = recordOf(res)?.score ?? 0
    if (score > 0) msg(`阅读完成，获得${score}积分`)
  })

  return {
    load,
    info,
    related,
    rule,
    discountLeft,
    isFree,
    isBought,
    isLoadingNext,
    /** Whether the whole text is shown, not only its beginning. */
    isOpen: computed(() => isBought.value || revealed.value),
    reveal() {
      revealed.value = true
    },
    goNext,
    stay,
    buy,
    unlock,
  }
}
