import { edition } from '@/config/edition'
import { type CoinStore, phoneHost } from './host'

/** Where coins are bought; browsers and Android phones have no such store. */
export const coinStore = (): CoinStore | undefined =>
  edition() === 'app' ? phoneHost().inAppPurchase : undefined
