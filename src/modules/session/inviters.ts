import { leftover } from '@/request/leftovers'
import { storedToken } from '@/request/session'
import { isText } from '@/utils/shapes'

const forNext = () => true

/** The id of the user who invited this guest, or "0" if nobody did. Each of the two invite pages has its own key. */
const inviters = {
  invite_id: leftover('invite_id', isText, { forNext }),
  invite_id_2: leftover('invite_id_2', isText, { forNext }),
}

export type InviterKey = keyof typeof inviters

export const inviterOf = (key: InviterKey) => inviters[key].read()

/**
 * Stores who invited this guest, until the guest signs up. If a user is signed in, they have an account already, so the
 * stored inviter is deleted instead.
 */
export function keepInviter(key: InviterKey, id: string) {
  if (storedToken()) inviters[key].forget()
  else inviters[key].store(id)
}

export function forgetInviters() {
  for (const { forget } of Object.values(inviters)) forget()
}
