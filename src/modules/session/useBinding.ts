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
   * Signs in as the owner of the number. If that is another account than before, signing in deletes the old account's
   * data on this device, and with them the page to return to. So that page is stored again.
   */
  function enter(info: UserRecord | undefined, text: string, go: () => void) {
    const way = storedToken() && wayBack.read()
    const isIn = signInAs(info, text, { from: page, go })
    if (isIn && way) wayBack.store(way)
    return isIn
  }

  /** The number is bound, though the answer that said so was lost. */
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
    // The button stays disabled until the page closes.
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
