/*
 * Answers the requests of the user's personal pages: home page, follows, medals, likes, profile,
 * evaluations, addresses, phone number and settings. The handlers check the fields, then read or
 * change the user's data through the modules under `data`, and answer with a record or a refusal.
 * Several paths serve both to read and to save: a POST request saves, any other method returns the
 * current values. A change of phone number can take two requests, since `center/mobile` reports a
 * number that is already taken and `center/logout` then settles which account keeps it.
 */
import { cancelAccount, codeRefusal, ownerOf } from '../data/accounts'
import { addressesOf, makeDefault, removeAddress, saveAddress } from '../data/addresses'
import { handIn } from '../data/backOffice'
import { readChannels } from '../data/channels'
import { likeRecord, likesOf, medalsOf } from '../data/earned'
import { evaluate, evaluationLabels, evaluationOf } from '../data/evaluations'
import { toggleFollow } from '../data/follows'
import { homeHead, studyFigures, writtenBy } from '../data/homePages'
import { feedbacksOf, feedbackTypes, preferencesOf } from '../data/preferences'
import { changeProfile, departments, hospitals, ownProfile, schools } from '../data/profiles'
import { isPicture, keepPicture } from '../data/uploads'
import { answer, morePages, refuse, success } from '../respond'
import { type User, userRecord, users } from '../users'

answer(
  'center/main',
  ({ user }) => {
    const { info, medals } = homeHead(user)
    // The figures are spread last, so they win if both objects have a field of the same name.
    return success({ info: { ...info, ...studyFigures(user) }, medals })
  },
  'user',
)

answer('center/comment', ({ user, fields }) => success(writtenBy(user, fields)), 'user')

answer(
  'center/follow_action',
  ({ user, fields }) => {
    // A missing or malformed id becomes NaN, which equals no user's id, so the second check
    // refuses it.
    const id = Number(fields.member_id)
    if (id === user.id) return refuse('不能关注自己')
    if (!users.some(person => person.id === id)) return refuse('用户不存在')
    // The same request follows and unfollows. The answer carries the resulting state twice, as
    // `type` and as `status`.
    const status = toggleFollow(user, id) ? 1 : 0
    return success({ type: status, status })
  },
  'user',
)

answer(
  'center/medal',
  ({ user }) => {
    const lists = medalsOf(user)
    // `lists` holds all the medals, but `number` counts only those with a `star`.
    return success({ lists, number: lists.filter(({ star }) => star).length })
  },
  'user',
)

answer(
  'center/like',
  ({ user, fields }) => {
    readChannels(user, '获赞')
    // The likes are turned into records before paging, so `total_num` covers the whole list and
    // not just the page sent.
    const likes = likesOf(user).map(likeRecord)
    return success({ total_num: likes.length, ...morePages(likes, fields) })
  },
  'user',
)

answer('center/personal', ({ user }) => success(ownProfile(user)), 'user')

answer(
  'center/personal_action',
  ({ user, fields }) => (changeProfile(user, fields) ? success() : refuse('资料有误，请重新选择')),
  'user',
)

answer(
  'center/unit_school',
  ({ fields }) => {
    // Only type 2 selects the hospitals. Any other value, or none, selects the schools.
    const places = Number(fields.type) === 2 ? hospitals : schools
    // An empty keyword is part of every name, so it keeps the whole list.
    const found = places.filter(({ name }) => name.includes(fields.keyword))
    return success(morePages(found, fields))
  },
  'user',
)

answer('center/department', () => success({ lists: departments }), 'user')

answer(
  'center/edit',
  ({ user, fields, request }) => {
    if (request.method === 'POST') {
      const { nickname, base64 } = fields
      if (!nickname?.trim()) return refuse('请输入昵称')
      // Splits a data URL into its type and content: `data:image/png;base64,AAAA` gives
      // `image/png` and `AAAA`. If the text has another form, the `?? []` leaves both as empty
      // texts instead of failing.
      const [, type = '', data = ''] = /^data:([^;]+);base64,(.+)$/.exec(base64) ?? []
      // The picture is optional: without `base64` the old avatar stays. Both refusals come before
      // the first assignment, so a refused request leaves the profile as it was.
      if (base64 && !isPicture(type)) return refuse('请重新选择头像')
      // `avatar` has to be an absolute address, so the result of `keepPicture` is resolved against
      // the address of this request.
      if (base64) user.avatar = new URL(keepPicture(Buffer.from(data, 'base64'), type), request.url).href
      user.nickname = nickname
      // Handed in after both changes, so that the user object already has the new nickname and
      // avatar.
      handIn(user)
    }
    const { avatar } = user
    return success({ info: { avatar, nickname: user.nickname } })
  },
  'user',
)

answer('center/evaluation', ({ fields }) => {
  const info = evaluationOf(fields.id)
  return info ? success({ info, labels: evaluationLabels }) : refuse('课程不存在')
})

answer('center/evaluation_submit', ({ user, fields }) => {
  // `evaluate` returns the text of a refusal, or something falsy if it accepted the evaluation.
  const refusal = evaluate(user, fields)
  return refusal ? refuse(refusal) : success()
})

answer('center/address', ({ user }) => success({ lists: addressesOf(user) }), 'user')

/**
 * The keys become the ends of the paths, such as `center/address_add`. Each action returns a
 * truthy value on success; the loop below turns anything else into the same refusal.
 */
const addressActions = {
  // Drops an id that the app may have sent, so that adding can't overwrite an existing address.
  add: (user: User, fields: Record<string, any>) => saveAddress(user, { ...fields, id: undefined }),
  // Without an id, `saveAddress` would get the same kind of input as from `add`, so an edit has to
  // name its address.
  edit: (user: User, fields: Record<string, any>) => !!fields.id && saveAddress(user, fields),
  del: (user: User, { id }: Record<string, any>) => removeAddress(user, id),
  default: (user: User, { id }: Record<string, any>) => makeDefault(user, id),
}

for (const [name, act] of Object.entries(addressActions)) {
  answer(
    `center/address_${name}`,
    ({ user, fields }) => (act(user, fields) ? success() : refuse('地址有误，请刷新后重试')),
    'user',
  )
}

answer(
  'center/mobile',
  ({ user, fields }) => {
    // The code is checked first, so that nobody learns whether a number has an account without a
    // valid code for it.
    const refusal = codeRefusal(fields)
    if (refusal) return refusal
    const { mobile, code } = fields
    const owner = ownerOf(mobile)
    if (owner === user) return refuse('新手机号与当前手机号相同')
    // The number belongs to someone else, so nothing is changed yet. The answer has its own code,
    // 2, and returns both numbers and the SMS code, which `center/logout` checks again.
    if (owner) {
      const info = { mobile: user.mobile, input_mobile: mobile, sms_code: code }
      return { code: 2, msg: '该手机号已存在', data: { info } }
    }
    user.mobile = mobile
    // Built after the assignment, so the record shows the new number.
    return success({ info: userRecord(user) }, '更换成功')
  },
  'user',
)

/**
 * Settles which of two accounts keeps a phone number. The other account is deleted: with `type` 1 the user's own, else
 * the one that had the number.
 */
answer(
  'center/logout',
  ({ user, fields }) => {
    const refusal = codeRefusal(fields)
    if (refusal) return refusal
    const other = ownerOf(fields.mobile)
    // Without a second account there is nothing to settle, and going on would cancel the user's
    // only account.
    if (!other || other === user) return refuse('该手机号没有其他账号')
    // If user A asks for a number held by B, type 1 gives `lost` = A and `kept` = B; any other
    // type gives `lost` = B and `kept` = A.
    const [lost, kept] = Number(fields.type) === 1 ? [user, other] : [other, user]
    cancelAccount(lost, kept)
    // Matters when the user's own account is kept, as it still has its old number. With type 1 the
    // kept account is the one found by this number.
    kept.mobile = fields.mobile
    return success({ info: userRecord(kept) }, '注销成功')
  },
  'user',
)

answer(
  'center/privacy_action',
  ({ user, fields, request }) => {
    const preferences = preferencesOf(user)
    if (request.method === 'POST') {
      // `includes` compares strictly, so the number 2 is accepted but the text '2' is refused.
      if (![1, 2, 3].includes(fields.type)) return refuse('请选择可见范围')
      preferences.privacy = fields.type
    }
    // `type` stands beside the fields of `success()`, not inside its data. After a POST it is the
    // value just saved.
    return { ...success(), type: preferences.privacy }
  },
  'user',
)

answer(
  'center/remind_time',
  ({ user, fields, request }) => {
    const { reminder } = preferencesOf(user)
    if (request.method === 'POST') {
      const { status, interest_status, remind_time } = fields
      // Accepts 00:00 to 23:30 in steps of half an hour, with two digits for the hour: 08:30
      // passes, while 8:30, 08:15 and 24:00 are refused.
      if (!/^([01]\d|2[0-3]):(00|30)$/.test(remind_time)) return refuse('请选择整点或半点')
      // Changes the stored object in place. Building a new object here would leave the user's
      // preferences untouched.
      Object.assign(reminder, { status, interest_status, remind_time })
    }
    return success({ info: reminder })
  },
  'user',
)

answer(
  'center/feedback',
  ({ user, fields, request }) => {
    if (request.method !== 'POST') return success({ lists: feedbackTypes })
    const { type, content, images } = fields
    // The type must be one of those that a request without POST lists. Images are optional and
    // aren't checked here.
    if (!feedbackTypes.some(known => known.type === type) || !content) return refuse('请完善反馈内容')
    feedbacksOf(user).push({ type, content, images })
    return success()
  },
  'user',
)
