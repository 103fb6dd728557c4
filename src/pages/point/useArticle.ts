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
  /** markup, always the whole text */
  content: string
  read_num: number
  price: string | number
  /** What it costs now. */
  real_price: string | number
  /** When the lower price ends, in seconds; 0: there is none. */
  discount_time: number
  score: number
  mine_score: number
  buy_status: 0 | 1
  /** Above 0 one may share it instead of paying; 1: that opens it. */
  share_status: number
  /** 0: its reading reward is still to be had. */
  read_status: number
  /** The next article. */
  last_id?: number | ''
}

interface Answer {
  info?: ExamPointArticle
  lists?: Article[]
  /** markup */
  rule?: string
}

/** The article on screen. Each answer and each unlock belongs to the article that it was asked for. */
export function useArticle() {
  const page = usePage()
  const { id, pid = 0 } = page.query
  const info = ref<ExamPointArticle>()
  const related = ref<Article[]>([])
  const rule = ref('')
  /** ms until the lower price ends, when the article came. */
  const discountLeft = ref(0)
  const revealed = ref(false)
  /** Opened by sharing: an answer on its way may not know of it yet. */
  const unlocked = new Set<number>()
  /** The id of the article on screen, or of the next one that is on its way. */
  const wanted = ref<number | string | undefined>(id)

  const load = useReload(
    async request => {
      const asked = wanted.value
      // Who shared the link stands under another name when the same article is asked for again.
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

  /** "下一篇" */
  function goNext() {
    if (!info.value?.last_id) return
    wanted.value = info.value.last_id
    load.reload()
  }

  /** The user turned to the article on screen after all: the next one comes too late. */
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

  /** The article was shared, which may open it. */
  async function unlock({ id, share_status, buy_status }: ExamPointArticle) {
    if (share_status !== 1 || buy_status !== 0) return
    const res = await certain($http(apis.materialShare, { id }, { type: 'post' }), id)
    // What got no answer may be done, too.
    if (!refused(res)) studyChanged()
    if (res?.code !== 1) return
    unlocked.add(id)
    if (info.value?.id === id) info.value.buy_status = 1
  }

  /** Who reads to the end is rewarded once. */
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
