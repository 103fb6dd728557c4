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
 * Removes blanks, dashes and invisible characters from what the user typed or pasted into a number field. If the result
 * is longer than `longest`, it is ignored, and the field keeps the text that it had `before`.
 */
export function cleanNumber(text: string, before = '', longest = Infinity): string {
  const number = text.replace(/[\s\p{Pd}\p{Cf}]/gu, '')
  return number.length > longest ? before : number
}

/**
 * Cleans a phone number like `cleanNumber`, and removes the country code +86, which address books add. A number that is
 * too long isn't cut, since the digits that are left could be somebody else's number.
 */
export const cleanPhone = (text: string) => cleanNumber(text).replace(/^\+86/, '')

/**
 * Call this when the server's answer to a change of the user's phone number was lost. If the server now has `mobile` as
 * the user's number, this returns the signed-in user with that number.
 */
export async function userWithNumber(
  mobile: string | undefined,
  request = $http,
): Promise<UserRecord | undefined> {
  const user = storedUser() as UserRecord | undefined
  const res = await request<{ info?: { mobile_full?: string } }>(apis.homeCenter)
  const number = recordOf(res, 'mobile_full')?.info?.mobile_full
  return user && mobile && number === mobile ? { ...user, mobile } : undefined
}

/** Sends an SMS code. `countdown` holds the seconds until the user may ask for another code, and is 0 once they may. */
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
    // The countdown follows the clock, because timers may stop while the user reads the SMS in another app.
    const end = now() + wait * 1000
    countdown.value = wait
    const stop = page.every(1000, () => {
      countdown.value = Math.max(0, Math.round((end - now()) / 1000))
      if (!countdown.value) stop()
    })
  }

  return { countdown, request }
}
