import { reactive, ref, shallowRef } from 'vue'
import { storedUser } from '@/modules/session/user'
import { $http, apis, refused } from '@/request/api'
import { useAside } from '@/request/reload'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import type { Registration } from './nationalExams'

/** Unlike the app's other forms, this one refuses phone numbers that begin with 16. */
const isMobile = (text: string) => /^1[345789]\d{9}$/.test(text)

/** The phone number of the signed-in user, to prefill the form. Empty if some of its digits are masked. */
const ownNumber = () => storedUser()?.mobile?.match(/^\d+$/)?.[0] ?? ''

/** The registration for the national mock exams, filled in once for all of them. `RegistrationSheet` shows it. */
export function useRegistration() {
  const record = ref<Registration & { mobile: string }>({ mobile: '' })
  const agreed = ref(false)
  const shown = ref(false)
  const { busy: saving, alone } = oneAtATime()
  /** The registration as it is stored on the server. `record` holds what the user is typing. */
  const saved = shallowRef<Registration>({})

  /** Loads the registration, unless that has succeeded before. Resolves to false if the server hasn't answered. */
  const load = useAside(async request => {
    const res = await request<{ info?: Registration } | null>(apis.mokao_user_info)
    // If the user hasn't registered yet, the server may refuse this request. That is no failure: there is just nothing
    // to load.
    if (res?.code !== 1 && !refused(res)) return false
    // If the form is open by now, the server's answer comes too late: it would overwrite what the user is typing.
    if (shown.value) return true
    // If the server's answer has no `info`, the user hasn't registered yet.
    saved.value = { ...res.data?.info }
    record.value = { ...saved.value, mobile: String(saved.value.mobile || ownNumber()) }
    return true
  })

  function close() {
    shown.value = false
  }

  function problemIn({ username, mobile }: Registration) {
    if (!agreed.value) return '请阅读并同意信息声明'
    if (!username) return '请输入姓名'
    if (!mobile) return '请输入手机号'
    return isMobile(mobile) ? undefined : '请确认手机号格式'
  }

  async function save() {
    const sent = { ...record.value }
    const problem = problemIn(sent)
    if (problem) return msg(problem)
    const res = await alone(() => $http(apis.mokao_post_userinfo, sent, { type: 'post' }))
    if (res?.code !== 1) return
    saved.value = sent
    shown.value = false
  }

  return reactive({
    record,
    agreed,
    shown,
    saving,
    load,
    isDone: () => !!(saved.value.username && saved.value.mobile),
    close,
    save,
  })
}

export type RegistrationForm = ReturnType<typeof useRegistration>
