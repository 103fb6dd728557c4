import { atStart, refuse, remembered } from '../respond'
import { newUser, sampleUser, type User, users } from '../users'

/** WeChat and Apple identities, each with its user. An identity without a user is free for a new account. */
export const owners = new Map<string, User | undefined>()

/** In this server, the authorization code is itself the identity. Only "newcomer" gives a new identity each time. */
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

/** When a newcomer first signed in. */
export const signedUpAt = (user: User) => remembered(user, 'sign-up', () => Date.now())

export const ownerOf = (mobile: string) => users.find(user => user.mobile === mobile)

export const isMobile = (text: unknown) => /^1[3-9]\d{9}$/.test(String(text))

/** The refusal for a wrong phone number or SMS code. Any six digits are right, except 000000. */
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
