import { reactive, ref, shallowRef } from 'vue'
import { storedUser } from '@/modules/session/user'
import { $http, apis } from '@/request/api'
import { quietly, untilKnown } from '@/request/quiet'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { onReady } from '@/runtime/page'
import type { Registration } from './records'

/** This form takes no numbers that begin with 16. */
const isMobile = (text: string) => /^1[345789]\d{9}$/.test(text)

/** What the form begins with, unless the server has a number: the user's own, where it is known whole. */
const ownNumber = () => storedUser()?.mobile?.match(/^\d+$/)?.[0] ?? ''

/** The registration for the national exams, filled in once for all of them. `RegistrationSheet` shows it. */
export function useRegistration() {
  const record = ref<Registration & { mobile: string }>({ mobile: '' })
  const agree = ref(false)
  const shown = ref(false)
  const { busy: saving, alone } = oneAtATime()
  /** What the server has. */
  const saved = shallowRef<Registration>({})

  /** Whether it is known by now what the server has. */
  const load = untilKnown(async () => {
    const res = await $http<{ info?: Registration } | null>(apis.mokao_user_info)
    if (res?.code !== 1) return false
    // Without a record, the candidate is new.
    saved.value = { ...res.data?.info }
    record.value = { ...saved.value, mobile: String(saved.value.mobile || ownNumber()) }
    return true
  })
  onReady(() => quietly(load))

  function close() {
    shown.value = false
    saved.value = {}
  }

  function faultIn({ username, mobile }: Registration) {
    if (!agree.value) return '请阅读并同意信息声明'
    if (!username) return '请输入姓名'
    if (!mobile) return '请输入手机号'
    return isMobile(mobile) ? undefined : '请确认手机号格式'
  }

  async function save() {
    const sent = { ...record.value }
    const fault = faultIn(sent)
    if (fault) return msg(fault)
    const res = await alone(() => $http(apis.mokao_post_userinfo, sent, { type: 'post' }))
    if (res?.code !== 1) return
    saved.value = sent
    shown.value = false
  }

  return reactive({
    record,
    agree,
    shown,
    saving,
    load,
    isDone: () => !!(saved.value.username && saved.value.mobile),
    close,
    save,
  })
}

export type RegistrationForm = ReturnType<typeof useRegistration>
