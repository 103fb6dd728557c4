import { onShow } from '@/runtime/page'
import { type AddressRecord, askForAddress, takeOwnAddress } from './addresses'

/**
 * Asks where something is to be sent: `send` gets it with the address that was picked. For who comes back without one,
 * nothing is sent.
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
