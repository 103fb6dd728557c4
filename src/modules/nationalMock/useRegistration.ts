import { reactive, ref, shallowRef } from 'vue'
import { storedUser } from '@/modules/session/user'
import { $http, apis, refused } from '@/request/api'
import { useAside } from '@/request/reload'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import type { Registration } from './nationalExams'

/** Unlike other forms, this one refuses numbers that begin with 16. */
const isMobile = (text: string) => /^1[345789]\d{9}$/.test(text)

/** The user's own number, to begin with; nothing if some of its digits are hidden. */
const ownNumber = () => storedUser()?.mobile?.match(/^\d+$/)?.[0] ?? ''

/** The registration for the national exams, filled in once for all of them. `RegistrationSheet` shows it. */
export function useRegistration() {
  const record = ref<Registration & { mobile: string }>({ mobile: '' })
  const agreed = ref(false)
  const shown = ref(false)
  const { busy: saving, alone } = oneAtATime()
  /** The registration as the server has it. */
  const saved = shallowRef<Registration>({})

  /** Asks the server for it until an answer came. Gives whether it is known. */
  const load = useAside(async request => {
    const res = await request<{ info?: Registration } | null>(apis.mokao_user_info)
    // The server may refuse newcomers.
    if (res?.code !== 1 && !refused(res)) return false
    // A late answer changes nothing that is being filled in.
    if (shown.value) return true
    // Without a record, the candidate is new.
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
