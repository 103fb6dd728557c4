import { edition } from '@/config/edition'
import { type CoinStore, phoneHost } from './host'

/** The phone's store, which sells the app's own money (coins). Browsers and Android phones have no such store. */
export const coinStore = (): CoinStore | undefined =>
  edition() === 'app' ? phoneHost().inAppPurchase : undefined
