import { computed, reactive, ref, shallowRef } from 'vue'
import { advertDue } from '@/modules/adverts/adverts'
import type { Banner } from '@/modules/adverts/BannerSwiper.vue'
import type { ShopItem } from '@/modules/study/ShopEntry.vue'
import type { ExamSubject } from '@/modules/subjects/subjects'
import { apis, recordOf } from '@/request/api'
import { type Reload, useReload } from '@/request/reload'
import { usePage } from '@/runtime/page'
import { storage } from '@/runtime/storage'
import type { PracticeFigures } from './PracticeCard.vue'

interface HomeAnswer {
  basic?: PracticeFigures & {
    /** Name of the exam subject. */
    title: string
    /**
     * The picture and the link of the advert that pops up when the page opens. `index_type` 0: it does so each time,
     * else only if the picture is new.
     */
    index_img?: string
    index_type?: number
    index_url?: string
    /** A question from the community that the user is invited to answer. */
    question?: string
  }
  /** The featured question bank. */
  vip?: (ShopItem & { exam_num: number; done_num?: number }) | null
  categories?: { id: number; name: string }[]
  banner?: (Banner & { type: number })[]
  mails?: string[]
  courses?: ShopItem[]
  goods?: ShopItem[]
}

/**
 * Data of the older home page for the user's exam subject. When the data of a new subject has arrived, `begin` is
 * called with the subject's first category of articles.
 */
export function useOlderHome(begin: (category?: number) => void) {
  /**
   * Whether the link that opened this page asks the user to choose an exam subject first. If so, the page loads only
   * once the subject picker is closed, even if the user has chosen nothing.
   */
  const choosesFirst = ref(usePage().query.select === '1')

  const data = shallowRef<HomeAnswer>({})
  const subject = ref<Partial<ExamSubject>>({})
  /** True until data has been loaded for the current exam subject. */
  const isNew = ref(true)
  const advertShown = ref(false)
  let advertSeen = false

  const load = useReload(
    async request =>
      choosesFirst.value ? undefined : recordOf(await request<HomeAnswer>(apis.index), 'question'),
    answer => {
      const { basic, vip, categories } = answer
      data.value = answer
      subject.value = { title: basic?.title }
      storage.set('vip', vip)
      if (isNew.value) {
        isNew.value = false
        advertSeen = false
        begin(categories?.[0]?.id)
      }
      if (advertDue(basic?.index_img, basic?.index_type) && !advertSeen) {
        advertShown.value = true
        advertSeen = true
      }
    },
    { once: true },
  )

  /**
   * The state of the cover that hides the whole page until the new subject's data is here. Without the cover, the user
   * would see data of the old and the new subject side by side.
   */
  const cover = computed<Reload>(() => {
    const comes = load.waiting || choosesFirst.value
    return { ...load, state: isNew.value ? (comes ? 'loading' : 'failed') : 'loaded' }
  })

  function subjectChosen(chosen: ExamSubject) {
    subject.value = chosen
    isNew.value = true
  }

  function pickerClosed() {
    choosesFirst.value = false
    load.reload()
  }

  return reactive({
    choosesFirst,
    data,
    subject,
    isNew,
    advertShown,
    load,
    cover,
    subjectChosen,
    pickerClosed,
  })
}
