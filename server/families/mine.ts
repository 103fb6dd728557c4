/*
 * Closes an account or links it to another WeChat identity. `owners` maps identities to users, and
 * an identity whose value is `undefined` is known but free, so its presence and its owner are
 * tested separately.
 */
import { cancelAccount, identityOf, owners } from '../data/accounts'
import { picture } from '../pictures'
import { answer, refuse, success } from '../respond'
import { userRecord } from '../users'

answer(
  'mine/logout',
  ({ user, fields }) => {
    if (fields.mobile !== user.mobile) return refuse('请输入当前账号绑定的手机号')
    cancelAccount(user)
    return success(null, '账号已注销')
  },
  'user',
)

/** Links the user to another WeChat account, and takes over that account's avatar. */
answer(
  'mine/change_wx',
  ({ user, fields }) => {
    const wechat = identityOf(fields.code)
    if (!owners.has(wechat)) return refuse('授权已失效，请重新授权')
    const owner = owners.get(wechat)
    if (owner && owner !== user) return refuse('该微信已绑定其他账号')
    // The user's former identities are set free, not deleted, so that `owners.has` still knows
    // them. This must come before the new link, which it would otherwise wipe out.
    for (const [identity, whose] of owners) if (whose === user) owners.set(identity, undefined)
    owners.set(wechat, user)
    user.avatar = picture('avatar', '新')
    return success({ info: userRecord(user) }, '更换成功')
  },
  'user',
)
