import { ref } from 'vue'
import { $http, apis, recordOf } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { oneAtATime } from '@/runtime/oneAtATime'
import { usePage } from '@/runtime/page'
import { returnToRoute, signInAs, storedUser, type UserRecord } from './user'

/** What a page with a `PhoneForm` holds, and how it hands it in: one request at a time. */
export function useBinding() {
  const page = usePage()
  const phone = ref('')
  const code = ref('')
  const { busy, alone } = oneAtATime()
  /** The number belongs to somebody else: the page asks what to do. */
  const isTaken = ref(false)

  /** The number is bound, though the answer that said so was lost. */
  let isBound = false
  const certain = makeCertain(async (go: () => void) => {
    const user = storedUser()
    const info = recordOf(await $http<{ info?: UserRecord }>(apis.centerMain))?.info
    if (!user || info?.mobile !== phone.value) return
    isBound = signInAs({ ...info, ...user, mobile: info.mobile }, '', { from: page, go })
  })

  async function bind(path: string, more: Record<string, unknown> = {}, go = returnToRoute) {
    const fields = { ...more, mobile: phone.value, code: code.value }
    const res = await alone(() =>
      certain($http<{ info?: UserRecord } | null>(path, fields, { type: 'post' }), go),
    )
    // The button rests until the page is left.
    if (isBound || (res?.code === 1 && signInAs(res.data?.info, res.msg, { from: page, go })))
      busy.value = true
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
