import { offerPage } from '@/modules/webpages/offerShare'
import { usePage } from '@/runtime/page'

interface OnSale {
  title: string
  feature?: string
  cover_img?: string
  banner?: string[]
}

/** Makes the browser's menu share the product on this page, by the same link that opened the page. */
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
