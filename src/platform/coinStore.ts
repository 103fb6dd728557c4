import { edition } from '@/config/edition'
import { type CoinStore, phoneHost } from './host'

/** The phone's store for coins. Browsers and Android phones have none. */
export const coinStore = (): CoinStore | undefined =>
  edition() === 'app' ? phoneHost().inAppPurchase : undefined
