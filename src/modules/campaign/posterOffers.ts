import { reactive, ref } from 'vue'
import { usePage } from '@/runtime/page'
import { type ShareInfo, useCampaign } from './useCampaign'

/** A product that users can get in a campaign, for example at a lower price. */
export interface PosterOffer {
  id: number
  /** How users get the product: one of the numbers in `mechanics`. */
  type: number
  icon: string
  name: string
  price: string
  money: string
  view_num: number
}

/**
 * The state of a page with offers for the members of a chat group. `route` returns the page that friends open from a
 * shared link.
 */
export function useOfferList(path: string, route: (share: ShareInfo) => string) {
  const items = ref<PosterOffer[]>([])
  const campaign = useCampaign<{ lists?: PosterOffer[]; share: ShareInfo }>({
    load: request => request(path),
    apply: data => {
      items.value = data.lists ?? []
    },
    share: ({ share }) => ({ info: share, route: share && route(share) }),
  })
  return reactive({ campaign, items })
}

export type OfferListState = ReturnType<typeof useOfferList>

export interface ScanInfo {
  er_code: string
  /** The address of a picture that describes the offer. */
  content: string
  /** The id of the user who has opened the page. */
  mid: number
}

/**
 * The state of a campaign page whose offer is given by a teacher: users scan the QR code on the page, to add the
 * teacher as a contact in WeChat.
 */
export function useScanPage(path: string, route: (info: ScanInfo) => string) {
  const { id = '', sid = '' } = usePage().query
  const info = ref<Partial<ScanInfo>>({})
  const logs = ref<string[]>([])
  const campaign = useCampaign<{ info?: ScanInfo; frees?: string[]; share: ShareInfo }>({
    load: request => request(path, { id, sid }),
    apply(data) {
      info.value = data.info ?? {}
      logs.value = data.frees ?? []
    },
    share: data => ({ info: data.share, route: data.info ? route(data.info) : '' }),
  })
  return { campaign, info, logs }
}
