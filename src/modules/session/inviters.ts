import { leftover } from '@/request/leftovers'
import { storedToken } from '@/request/session'
import { isText } from '@/utils/shapes'

const forNext = () => true

/** Who invited the guest: each of the two invite pages keeps its own inviter, "0" for nobody. */
const inviters = {
  invite_id: leftover('invite_id', isText, { forNext }),
  invite_id_2: leftover('invite_id_2', isText, { forNext }),
}

export type InviterKey = keyof typeof inviters

export const inviterOf = (key: InviterKey) => inviters[key].read()

/** Whoever signs up next is counted for this inviter. Who is signed in already needs none. */
export function keepInviter(key: InviterKey, id: string) {
  if (storedToken()) inviters[key].forget()
  else inviters[key].store(id)
}

export function forgetInviters() {
  for (const { forget } of Object.values(inviters)) forget()
}
