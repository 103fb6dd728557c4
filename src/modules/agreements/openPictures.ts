import { push } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

/** Opens the picture viewer, unless all addresses are empty. */
export function openPictures(...addresses: (string | null | undefined)[]) {
  const imgs = addresses.filter(Boolean)
  if (imgs.length) push(buildUrl('/pages/showimg/showimg', { imgs: JSON.stringify(imgs), current: 0 }))
}
