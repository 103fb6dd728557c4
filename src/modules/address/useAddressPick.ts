import { onShow } from '@/runtime/page'
import { type AddressRecord, askForAddress, takeOwnAddress } from './addresses'

/**
 * Lets the user pick an address for a thing, like a gift, and calls `send` with both. If the user comes back without
 * picking one, nothing is sent.
 */
export function useAddressPick<Thing>(send: (thing: Thing, address: AddressRecord) => void) {
  let waiting: { thing: Thing } | undefined

  onShow(() => {
    const asked = waiting
    waiting = undefined
    const address = takeOwnAddress()
    if (asked && address) send(asked.thing, address)
  })

  return (thing: Thing) => {
    waiting = { thing }
    askForAddress()
  }
}
