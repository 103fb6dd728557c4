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
  /** HTML, always the whole text */
  content: string
  read_num: number
  price: string | number
  /** The current price, which is lower than `price` during a discount. */
  real_price: string | number
  /** Unix time in seconds at which the lower price ends; 0: there is none. */
  discount_time: number
  score: number
  mine_score: number
  buy_status: 0 | 1
  /** 0: only paying unlocks the article. 1: sharing does, too. Above 1: sharing is offered, but unlocks nothing. */
  share_status: number
  /** 0: the reward for reading it hasn't been given yet. */
  read_status: number
  /** Despite its name, the id of the next article. */
  last_id?: number | ''
}

interface Answer {
  info?: ExamPointArticle
  lists?: Article[]
  /** HTML */
  rule?: string
}

/**
 * The article on screen. A late answer, or an unlocking by sharing, only changes the article that it was requested for.
 */
export function useArticle() {
  const page = usePage()
  const { id, pid = 0 } = page.query
  const info = ref<ExamPointArticle>()
  const related = ref<Article[]>([])
  const rule = ref('')
  /** Time in ms until the lower price ends, counted from the moment when the article came. */
  const discountLeft = ref(0)
  const revealed = ref(false)
  /** Ids of articles unlocked by sharing. An answer that is already on its way may still call them locked. */
  const unlocked = new Set<number>()
  /** The id of the article on screen, or of the next one that is on its way. */
  const wanted = ref<number | string | undefined>(id)

  const load = useReload(
    async request => {
      const asked = wanted.value
      // The user who shared the link is sent as `sid` the first time, and as `pid` when the same article is loaded
      // again.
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

  /** The button "下一篇" (next article). */
  function goNext() {
    if (!info.value?.last_id) return
    wanted.value = info.value.last_id
    load.reload()
  }

  /** The user goes on with the article on screen, so the next one isn't wanted any more when it comes. */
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

  /** Tells the server that the article was shared, which may unlock it. */
  async function unlock({ id, share_status, buy_status }: ExamPointArticle) {
    if (share_status !== 1 || buy_status !== 0) return
    const res = await certain($http(apis.materialShare, { id }, { type: 'post' }), id)
    // If the answer was lost, the server may still have unlocked the article, so the study lists are loaded again then,
    // too.
    if (!refused(res)) studyChanged()
    if (res?.code !== 1) return
    unlocked.add(id)
    if (info.value?.id === id) info.value.buy_status = 1
  }

  /** A reader who reaches the end gets points, once for each article. */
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
    /** The whole text can be read. */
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
