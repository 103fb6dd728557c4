/*
 * Signs users in and ties phone numbers to accounts. `owners` links a WeChat or Apple identity to
 * a user, and an identity can be known without having one yet. Such a sign-in gets code 3 and the
 * identity as `lid`; the app then sends it with a phone number to `wechat_mobile`, which finds or
 * creates the account and makes the link. After that, the same identity signs in directly.
 */
import { codeRefusal, identityOf, isMobile, ownerOf, owners, signedUpAt } from '../data/accounts'
import { countFriend } from '../data/invitations'
import { newcomerGiftRows } from '../data/newcomerGifts'
import { subjectGroups, subjectOf } from '../data/subjects'
import { picture } from '../pictures'
import { answer, refuse, success } from '../respond'
import { maskedMobile, newUser, type User, userRecord, users } from '../users'

/**
 * The common end of each successful sign-in and of binding a number.
 */
function signedIn(user: User, msg = '') {
  // Notes the time of the user's first sign-in, because newcomers can claim their gifts only for a while after it.
  signedUpAt(user)
  return success({ info: userRecord(user) }, msg)
}

function signIn(code: string) {
  const identity = identityOf(code)
  // Needs `has`, not `get`: an identity without an account is in the map with the value undefined,
  // and must go on to the next step instead of being refused.
  if (!owners.has(identity)) return refuse('授权已失效，请重新登录')
  const user = owners.get(identity)
  if (!user) return { code: 3, msg: '', data: { info: { lid: identity } } }
  // Code 2 replaces the code of the normal answer but keeps the user's data, so the app can ask
  // for the number while already knowing the account.
  return user.mobile ? signedIn(user) : { ...signedIn(user, '请先绑定手机号'), code: 2 }
}

answer('authorize/wechat', ({ fields }) => signIn(fields.code), 'guest')
answer('authorize/apple', ({ fields }) => signIn(fields.appleInfo?.openId), 'guest')

answer(
  'authorize/sms',
  ({ fields }) => (isMobile(fields.mobile) ? success() : refuse('手机号格式不正确')),
  'guest',
)

answer(
  'authorize/mobile',
  ({ fields, user }) => {
    const refusal = codeRefusal(fields)
    if (refusal) return refusal
    const owner = ownerOf(fields.mobile)
    // Sending one's own number again is fine. Only a number that belongs to someone else is
    // refused.
    if (owner && owner !== user) return refuse('该手机号已存在', 2)
    user.mobile = fields.mobile
    return signedIn(user, '绑定成功')
  },
  'user',
)

answer('authorize/apply', () => success(null, '申请已提交，客服会在1个工作日内联系您'), 'user')

answer(
  'authorize/invite',
  ({ fields, user }) => {
    // An unknown or missing id finds nobody, and the answer then simply has no `invite`.
    const inviter = users.find(({ id }) => id === Number(fields.invite_id))
    return success({
      invite: inviter && {
        nickname: inviter.nickname,
        avatar: inviter.avatar,
        mobile: maskedMobile(inviter),
      },
      basics: subjectGroups.flatMap(({ items }) => items.map(({ id, title }) => ({ id, title }))),
      ...(fields.path === 'invite2' && {
        lists: newcomerGiftRows(user)
          .slice(0, 3)
          .map(({ object_type, image, title, remark }) => ({ object_type, image, title, subtitle: remark })),
      }),
    })
  },
  'guest',
)

answer(
  'authorize/wechat_mobile',
  ({ fields }) => {
    const refusal = codeRefusal(fields)
    if (refusal) return refusal
    // All checks come before the first change, so a refused request leaves neither a new account
    // nor a link behind.
    if (!owners.has(fields.lid)) return refuse('授权已失效，请重新登录')
    let owner = ownerOf(fields.mobile)
    // The phone number may already belong to this very WeChat account: if the server's answer got lost, the app sends
    // the number again. That must not be refused.
    if (owner && owner !== owners.get(fields.lid) && !fields.change)
      return refuse('该手机号已绑定其他微信', 2)
    // No subject counts as 0 and is allowed. Any other number must be a known subject.
    const subject = Number(fields.basic_type || 0)
    if (subject && !subjectOf(subject)) return refuse('请选择学科')
    // Only a new number creates an account. An existing owner keeps their subject and nickname,
    // and isn't counted as an invited friend.
    if (!owner) {
      // One more than the highest id: with 1, 2 and 7, the new user gets 8.
      const id = Math.max(...users.map(user => user.id)) + 1
      owner = {
        ...newUser,
        id,
        token: `user-${id}`,
        nickname: `考友${fields.mobile.slice(-4)}`,
        avatar: picture('avatar', '考'),
        mobile: fields.mobile,
        subject,
      }
      users.push(owner)
      countFriend(fields.invite_id, owner)
    }
    // From now on, `signIn` finds this account by the identity. For an existing owner, this adds
    // the identity or replaces the account it led to.
    owners.set(fields.lid, owner)
    return signedIn(owner, '绑定成功')
  },
  'guest',
)
