import type { Page } from '@/runtime/page'

/**
 * Returns the addresses of the pictures that a link lists in its parameter `imgs`. In some links, this list isn't
 * encoded.
 */
export function picturesIn({ url, query }: Pick<Page, 'url' | 'query'>): string[] {
  // The list of pictures may stand in the link unencoded. Browsers still turn its quotation marks into "%22", so this
  // line turns them back.
  const list = /[?&]imgs=(\[.*\])/.exec(url)?.[1]?.replace(/%22/g, '"')
  const isPlain = list !== undefined && /[?&]/.test(list)
  try {
    const addresses: unknown = JSON.parse(isPlain ? list : (query.imgs ?? '[]'))
    return Array.isArray(addresses) ? addresses.filter(address => address && typeof address === 'string') : []
  } catch {
    return []
  }
}
