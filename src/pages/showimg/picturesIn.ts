import type { Page } from '@/runtime/page'

/** The addresses that a link names, also where the list was joined to it unencoded. */
export function picturesIn({ url, query }: Pick<Page, 'url' | 'query'>): string[] {
  // Browsers encode the quotes of such a list, and nothing else in it.
  const list = /[?&]imgs=(\[.*\])/.exec(url)?.[1]?.replace(/%22/g, '"')
  const isPlain = list !== undefined && /[?&]/.test(list)
  try {
    const addresses: unknown = JSON.parse(isPlain ? list : (query.imgs ?? '[]'))
    return Array.isArray(addresses) ? addresses.filter(address => address && typeof address === 'string') : []
  } catch {
    return []
  }
}
