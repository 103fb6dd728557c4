import { ref } from 'vue'
import { type InviterKey, keepInviter } from '@/modules/session/inviters'
import { useNewIdentity } from '@/modules/session/newIdentity'
import { useBinding } from '@/modules/session/useBinding'
import { apis, recordOf, refused } from '@/request/api'
import { useReload } from '@/request/reload'
import { msg } from '@/runtime/feedback'
import { onLoad, usePage } from '@/runtime/page'

interface Invitation {
  /** The friend who sent the link. */
  invite?: { nickname: string; avatar: string; mobile: string }
  /** The exam subjects from which the user can choose. */
  basics?: { id: number; title: string }[]
}

interface Options<T> {
  /**
   * The key under which the device stores the id of the friend who sent the link. Without this, the id would be lost if
   * the user has to sign in first.
   */
  inviterKey: InviterKey
  /** Tells the server which of the two invite pages this is: "invite2" for one of them, nothing for the other. */
  path?: string
  /** Called with the server's answer, which may also hold data for other parts of the page. */
  onLoaded?: (answer: T) => void
  onSignedIn: () => void
}

export type SignUpState = ReturnType<typeof useSignUp>

/**
 * Signs up a new user who followed a friend's link. One request creates the account with its exam subject, and tells
 * the server which friend has invited the user.
 */
export function useSignUp<T = unknown>({ inviterKey, path, onLoaded, onSignedIn }: Options<T>) {
  const { invite_id = '0' } = usePage().query
  const { phone, code, busy, bind } = useBinding()
  const inviter = ref<Invitation['invite']>()
  const subjects = ref<NonNullable<Invitation['basics']>>([])
  const subjectId = ref<number>()
  /** Whether the user has signed up. The form then stays disabled, in case they come back to it. */
  const isDone = ref(false)

  onLoad(() => keepInviter(inviterKey, invite_id))

  const { lid, isKnown } = useNewIdentity()

  const load = useReload(
    async request =>
      isKnown
        ? recordOf(await request<Invitation & T>(apis.authorize_invite, { invite_id, path }))
        : undefined,
    answer => {
      inviter.value = answer.invite ?? undefined
      subjects.value = answer.basics ?? []
      onLoaded?.(answer)
    },
    { once: true },
  )

  async function register() {
    const fields = { lid, invite_id, basic_type: subjectId.value, path }
    const res = await bind(apis.authorize_wechat_mobile, fields, () => {
      isDone.value = true
      onSignedIn()
    })
    if (refused(res)) msg(res.msg)
  }

  return { load, phone, code, busy, inviter, subjects, subjectId, isDone, register }
}
