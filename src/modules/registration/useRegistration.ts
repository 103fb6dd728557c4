import { ref } from 'vue'
import { useBinding } from '@/modules/session/useBinding'
import { storedUser } from '@/modules/session/user'
import { $http, apis, recordOf, refused } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { onLoad, usePage } from '@/runtime/page'
import { useReload } from '@/runtime/reload'
import { switchTab } from '@/runtime/stack'
import { storage } from '@/runtime/storage'

interface Invitation {
  /** The friend who sent the link. */
  invite?: { nickname: string; avatar: string; mobile: string }
  /** The exam subjects. */
  basics?: { id: number; title: string }[]
}

interface Registration<T> {
  /** Where the invite page has left the inviter: it is used up. */
  key: 'invite_id' | 'invite_id_2'
  /** Which kind of invitation it is, to the server. */
  path?: string
  /** Takes what the invitation says beside the form's own. */
  take?: (answer: T) => void
  /** Once the new user is signed in. */
  go: () => void
}

export type RegistrationState = ReturnType<typeof useRegistration>

/** Somebody new, who came by a friend's link: one request makes the account, with its subject, and counts the friend. */
export function useRegistration<T = unknown>({ key, path, take, go }: Registration<T>) {
  const { invite_id = '0', lid = '' } = usePage().query
  const { phone, code, busy, bind } = useBinding()
  const inviter = ref<Invitation['invite']>()
  const subjects = ref<NonNullable<Invitation['basics']>>([])
  /** The chosen one. */
  const subjectId = ref<number>()
  /** The form has done its work; it may lie below the next page. */
  const isUsed = ref(false)

  onLoad(() => {
    storage.remove(key)
    if (storedUser()?.token) switchTab('/pages/index/index')
  })

  const load = useReload(
    async () =>
      storedUser()?.token
        ? undefined
        : recordOf(await $http<Invitation & T>(apis.authorize_invite, { invite_id, path }), 'mobile'),
    answer => {
      inviter.value = answer.invite ?? undefined
      subjects.value = answer.basics ?? []
      take?.(answer)
    },
    { once: true },
  )

  async function register() {
    const fields = { lid, invite_id, basic_type: subjectId.value, path }
    const res = await bind(apis.authorize_wechat_mobile, fields, () => {
      isUsed.value = true
      go()
    })
    if (refused(res)) msg(res.msg)
  }

  return { load, phone, code, busy, inviter, subjects, subjectId, isUsed, register }
}
