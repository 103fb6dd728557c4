import { reactive, ref } from 'vue'
import { $http, apis, recordWithInfo, refused } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { useReload } from '@/request/reload'
import { confirm, msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { usePage } from '@/runtime/page'
import { levelTheme, type MemberRight } from './levels'

interface MemberCourseItem {
  id: number
  title: string
  label?: string[]
  sale_num: number
}

interface CentreInfo {
  vip_level: number
  vip_status?: number
  /** The state of the free trial. 1: the user can claim it, 0: it is running, -1: it has expired. */
  trial_status?: number
  vip_text?: string
  avatar?: string
  video_num: number
  exam_num: number
  guide_status?: number
  mid?: string | number
  first_icon?: string
  bottom_icon?: string
  vip_discount?: number
}

interface MemberCentreInfo {
  info: CentreInfo
  banner?: { image: string; url: string }[]
  videos?: (MemberCourseItem & { video_num: number })[]
  exams?: (MemberCourseItem & { exam_num: number })[]
  lists?: (MemberCourseItem & { cover_img: string; vip_price: string; discount_price: string })[]
  rights?: MemberRight[]
  welfare?: { title: string; image: string } | null
}

/**
 * The user's membership with its courses and offers, loaded each time the page is shown. `fields`: returns the fields
 * of the request. `onInfo`: is called with the `info` of each answer.
 */
export function useMemberCentre(
  fields: () => { sid?: string | number } = () => ({}),
  onInfo: (info: CentreInfo) => void = () => {},
) {
  const page = usePage()
  const data = ref<MemberCentreInfo>()
  const theme = ref({ ...levelTheme(3)!, name: levelTheme(0)!.name })

  const load = useReload(
    async request => recordWithInfo(await request<MemberCentreInfo>(apis.card_index, fields())),
    answer => {
      data.value = answer
      theme.value = levelTheme(answer.info.vip_level) ?? theme.value
      onInfo(answer.info)
    },
  )

  const certain = makeCertain(load.renew, () => data.value?.info.trial_status !== 1)
  const { alone } = oneAtATime()

  const claimTrial = () =>
    alone(async () => {
      if ((await confirm({ title: '提示', text: '您确定要领取体验vip吗?' })) !== 'ok') return
      const res = await certain($http(apis.card_trial_action, {}, { type: 'post' }))
      if (refused(res)) msg(res.msg)
      if (res?.code !== 1) return
      msg('领取成功')
      await new Promise<void>(shown => page.later(1500, () => load.reload().finally(shown)))
    })

  return reactive({ data, theme, load, claimTrial })
}

export type MemberCentre = ReturnType<typeof useMemberCentre>
