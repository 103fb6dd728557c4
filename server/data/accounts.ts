import { atStart, refuse, remembered } from '../respond'
import { newUser, sampleUser, type User, users } from '../users'

/** WeChat and Apple identities, and whose they are. */
export const owners = new Map<string, User | undefined>()

/** An authorization code is the identity's name here, but that of a newcomer is somebody else's each time. */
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

/** The first sign-in of a newcomer. */
export const signedUpAt = (user: User) => remembered(user, 'sign-up', () => Date.now())

export const ownerOf = (mobile: string) => users.find(user => user.mobile === mobile)

export const isMobile = (text: unknown) => /^1[3-9]\d{9}$/.test(String(text))

/** What is wrong with a number and its SMS code: any six digits pass but 000000. */
export function codeRefusal({ mobile, code }: Record<string, unknown>) {
  if (!isMobile(mobile)) return refuse('手机号格式不正确')
  return /^\d{6}$/.test(String(code)) && code !== '000000' ? undefined : refuse('验证码错误')
}

/** Its token opens nothing any more; its identities go to the heir or are free again. */
export function cancelAccount(user: User, heir?: User) {
  users.splice(users.indexOf(user), 1)
  for (const [identity, owner] of owners) if (owner === user) owners.set(identity, heir)
}
