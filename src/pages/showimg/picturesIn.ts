import type { Page } from '@/runtime/page'

/** The addresses of the pictures in the link's `imgs`. Some links hold that list unencoded. */
export function picturesIn({ url, query }: Pick<Page, 'url' | 'query'>): string[] {
  // In an unencoded list, browsers encode only the quotes.
  const list = /[?&]imgs=(\[.*\])/.exec(url)?.[1]?.replace(/%22/g, '"')
  const isPlain = list !== undefined && /[?&]/.test(list)
  try {
    const addresses: unknown = JSON.parse(isPlain ? list : (query.imgs ?? '[]'))
    return Array.isArray(addresses) ? addresses.filter(address => address && typeof address === 'string') : []
  } catch {
    return []
  }
}
