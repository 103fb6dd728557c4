import { ref } from 'vue'
import { $http } from '@/request/api'
import { usePage } from '@/runtime/page'
import { enterAs, returnRoute, type UserRecord } from './session'

/** What a page with a `PhoneForm` holds, and how it hands it in: one request at a time. */
export function useBinding() {
  const page = usePage()
  const phone = ref('')
  const code = ref('')
  const busy = ref(false)
  /** The number belongs to somebody else: the page asks what to do. */
  const ishavebind = ref(false)

  async function bind(path: string, more: Record<string, unknown> = {}, go = returnRoute) {
    if (busy.value) return
    busy.value = true
    const fields = { ...more, mobile: phone.value, code: code.value }
    const res = await $http<{ info?: UserRecord } | null>(path, fields, { type: 'post' })
    busy.value = res?.code === 1 && enterAs(res.data?.info, res.msg, { from: page, go })
    if (res?.code === 2) ishavebind.value = true
    return res
  }

  function typeAnew() {
    phone.value = ''
    code.value = ''
    ishavebind.value = false
  }

  return { phone, code, busy, ishavebind, bind, typeAnew }
}
