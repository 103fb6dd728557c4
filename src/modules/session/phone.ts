import { ref } from 'vue'
import { $http, apis, recordOf, type ServerAnswer } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { usePage } from '@/runtime/page'
import { now } from '@/utils/clock'
import { storedUser, type UserRecord } from './user'

/** Whether a text is a mobile number; if not, the user is told. */
export function testPhone(text: string, toast = '请输入正确手机号'): boolean {
  const good = /^1[3-9]\d{9}$/.test(text)
  if (!good) msg(toast)
  return good
}

/**
 * What a field for a number holds after somebody typed or pasted `text`: without blanks, dashes and unseen marks. What is
 * too long changes nothing.
 */
export function cleanNumber(text: string, before = '', longest = Infinity): string {
  const number = text.replace(/[\s\p{Pd}\p{Cf}]/gu, '')
  return number.length > longest ? before : number
}

/**
 * The same for a phone number, which address books give with its country. One that is too long isn't cut: what remained
 * could be somebody else's number.
 */
export const cleanPhone = (text: string) => cleanNumber(text).replace(/^\+86/, '')

/** Where no answer said whether the user got this number: the user's record with it, if so. */
export async function userWithNumber(
  mobile: string | undefined,
  request = $http,
): Promise<UserRecord | undefined> {
  const user = storedUser() as UserRecord | undefined
  const res = await request<{ info?: { mobile_full?: string } }>(apis.homeCenter)
  const number = recordOf(res, 'mobile_full')?.info?.mobile_full
  return user && mobile && number === mobile ? { ...user, mobile } : undefined
}

/** Sends an SMS code and counts down until the next one may be asked for: from `wait` to 1, then 0. */
export function useSmsCode(
  send: (mobile: string) => Promise<ServerAnswer<unknown>>,
  { wait = 60, sent = '验证码已发送' } = {},
) {
  const page = usePage()
  const countdown = ref(0)
  const { alone } = oneAtATime()

  async function request(mobile: string) {
    if (countdown.value) return
    const res = await alone(() => send(mobile))
    if (res?.code !== 1) return
    msg(sent)
    // By the clock: timers sleep while the user reads the SMS.
    const end = now() + wait * 1000
    countdown.value = wait
    const stop = page.every(1000, () => {
      countdown.value = Math.max(0, Math.round((end - now()) / 1000))
      if (!countdown.value) stop()
    })
  }

  return { countdown, request }
}
