import { ref } from 'vue'
import { $http } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { storedToken, wayBack } from '@/request/session'
import { oneAtATime } from '@/runtime/oneAtATime'
import { usePage } from '@/runtime/page'
import { userWithNumber } from './phone'
import { returnToRoute, signInAs, type UserRecord } from './user'

/**
 * For forms that link a phone number to an account, also to a new one: the typed number and SMS code, and `bind`, which
 * sends both to the server.
 */
export function useBinding() {
  const page = usePage()
  const phone = ref('')
  const code = ref('')
  const { busy, alone } = oneAtATime()
  /** Whether the phone number belongs to another account. The page then asks the user what to do. */
  const isTaken = ref(false)

  /**
   * Signs in to the account that the phone number belongs to now. If the user was signed in to another account, the
   * stored address of the page to return to belongs to that account. So it is stored again for the new one.
   */
  function enter(info: UserRecord | undefined, text: string, go: () => void) {
    const way = storedToken() && wayBack.read()
    const isIn = signInAs(info, text, { from: page, go })
    if (isIn && way) wayBack.store(way)
    return isIn
  }

  /** Whether the user's account got the phone number although the server's answer was lost. */
  let isBound = false
  const certain = makeCertain(async (request, go: () => void) => {
    const user = await userWithNumber(phone.value, request)
    isBound = !!user && enter(user, '', go)
  })

  async function bind(path: string, more: Record<string, unknown> = {}, go = returnToRoute) {
    const fields = { ...more, mobile: phone.value, code: code.value }
    const res = await alone(() =>
      certain($http<{ info?: UserRecord } | null>(path, fields, { type: 'post' }), go),
    )
    // After a success, the button stays disabled until the page closes, so that nothing is sent twice.
    if (isBound || (res?.code === 1 && enter(res.data?.info, res.msg, go))) busy.value = true
    if (res?.code === 2 && !isBound) isTaken.value = true
    return res
  }

  function typeAnew() {
    phone.value = ''
    code.value = ''
    isTaken.value = false
  }

  return { phone, code, busy, isTaken, bind, typeAnew }
}
