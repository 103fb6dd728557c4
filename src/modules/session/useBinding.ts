import { ref } from 'vue'
import { $http } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { storedToken, wayBack } from '@/request/session'
import { oneAtATime } from '@/runtime/oneAtATime'
import { usePage } from '@/runtime/page'
import { userWithNumber } from './phone'
import { returnToRoute, signInAs, type UserRecord } from './user'

/** The fields of a page with a `PhoneForm`, and `bind`, which sends them to the server. */
export function useBinding() {
  const page = usePage()
  const phone = ref('')
  const code = ref('')
  const { busy, alone } = oneAtATime()
  /** The number belongs to another account, so the page asks the user what to do. */
  const isTaken = ref(false)

  /**
   * Signs in to the account that has the number now. If the user was signed in to another account, this deletes its
   * data from the device, and with it the page to return to afterwards. So that page is stored again.
   */
  function enter(info: UserRecord | undefined, text: string, go: () => void) {
    const way = storedToken() && wayBack.read()
    const isIn = signInAs(info, text, { from: page, go })
    if (isIn && way) wayBack.store(way)
    return isIn
  }

  /** Whether the number was bound although the server's answer was lost. */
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
