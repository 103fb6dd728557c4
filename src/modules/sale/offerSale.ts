import { offerPage } from '@/modules/webpages/offerShare'
import { usePage } from '@/runtime/page'

interface OnSale {
  title: string
  feature?: string
  cover_img?: string
  banner?: string[]
}

/** Lets the user share the product on this page from WeChat's menu. The shared link opens the same page for friends. */
export function offerSale(info: () => OnSale | undefined) {
  const { url } = usePage()
  offerPage(() => {
    const sold = info()
    return (
      sold && {
        title: sold.title,
        summary: sold.feature,
        imageUrl: sold.cover_img || sold.banner?.[0],
        route: url,
      }
    )
  })
}
