import { atStart, refuse, remembered } from '../respond'
import { newUser, sampleUser, type User, users } from '../users'

/** WeChat and Apple identities, each with its user. An identity without a user is free for a new account. */
export const owners = new Map<string, User | undefined>()

/**
 * The WeChat or Apple identity behind an authorization code. In this sample server, the code itself is the identity.
 * Only the code "newcomer" gives a new identity each time.
 */
export function identityOf(code: string): string {
  if (code !== 'newcomer') return code
  const identity = `newcomer-${owners.size}`
  owners.set(identity, undefined)
  return identity
}

atStart(() => {
  owners.clear()
  owners.set('sample-user', sampleUser).set('new-user', newUser)
})

/** When a new user first signed in, in milliseconds since 1970. */
export const signedUpAt = (user: User) => remembered(user, 'sign-up', () => Date.now())

export const ownerOf = (mobile: string) => users.find(user => user.mobile === mobile)

export const isMobile = (text: unknown) => /^1[3-9]\d{9}$/.test(String(text))

/**
 * The server's refusal if the phone number or SMS code is wrong, otherwise undefined. This sample server accepts any
 * six digits as the SMS code, except 000000.
 */
export function codeRefusal({ mobile, code }: Record<string, unknown>) {
  if (!isMobile(mobile)) return refuse('手机号格式不正确')
  return /^\d{6}$/.test(String(code)) && code !== '000000' ? undefined : refuse('验证码错误')
}

/**
 * Deletes an account, so that its token becomes invalid. Its WeChat and Apple identities pass to `heir`. Without an
 * heir, they are free for a new account.
 */
export function cancelAccount(user: User, heir?: User) {
  users.splice(users.indexOf(user), 1)
  for (const [identity, owner] of owners) if (owner === user) owners.set(identity, heir)
}
