import { remembered } from '../respond'
import { companions, regulars, sampleUser, type User, users } from '../users'
import { notify } from './channels'
import { areColleagues, areSchoolmates, placeNameOf } from './profiles'

const isNew = (user: User) => !regulars.includes(user) && !companions.includes(user)

/**
 * Whether `user` follows `other` when the server starts. Some of the `regulars` follow each other. The sample user
 * follows many of the `companions`, and many of them follow the sample user.
 */
function followsAtFirst(user: User, other: User) {
  if (user === other) return false
  if (regulars.includes(user) && regulars.includes(other)) return (user.id ** 2 + 3 * other.id + 1) % 8 < 3
  if (user === sampleUser) return companions.includes(other) && other.id % 5 < 3
  if (other === sampleUser) return companions.includes(user) && user.id % 2 === 0
  return companions.includes(user) && !isNew(other) && (user.id * other.id) % 11 < other.id % 4
}

/** Ids of the people whom a user follows, in the order in which the user followed them. */
const followedBy = (user: User) =>
  remembered(
    user,
    'follows',
    () => new Set(users.filter(other => followsAtFirst(user, other)).map(({ id }) => id)),
  )

export const follows = (user: User, id: number) => followedBy(user).has(id)

export const friendsOf = (user: User) =>
  [...followedBy(user)].reverse().flatMap(id => users.find(other => other.id === id) ?? [])

export const fansOf = (user: User) => users.filter(other => follows(other, user.id))

export const followFigures = (user: User) => ({
  followed_num: fansOf(user).length,
  follow_num: friendsOf(user).length,
})

const tellOf = (user: User, id: number) =>
  notify(users.find(other => other.id === id)!, '我的粉丝', `${user.nickname} 关注了你`)

/** Makes the user follow a person, or stop following them. Returns whether the user follows the person now. */
export function toggleFollow(user: User, id: number): boolean {
  const followed = followedBy(user)
  if (followed.delete(id)) return false
  followed.add(id)
  tellOf(user, id)
  return true
}

/**
 * Makes the user follow several people. If one of the ids is unknown or the user's own, nobody is followed and the
 * result is false.
 */
export function followAll(user: User, ids: number[]): boolean {
  if (!ids.every(id => id !== user.id && users.some(other => other.id === id))) return false
  for (const id of ids) {
    if (!follows(user, id)) tellOf(user, id)
    followedBy(user).add(id)
  }
  return true
}

/** Colleagues and schoolmates whom the user doesn't follow yet. */
export const suggestionsFor = (user: User) =>
  users.filter(
    other =>
      other !== user &&
      !follows(user, other.id) &&
      (areColleagues(user, other) || areSchoolmates(user, other)),
  )

/** A person with the fields that lists of people show to `user`. */
export const personFor = (user: User, person: User) => ({
  id: person.id,
  avatar: person.avatar,
  nickname: person.nickname,
  label: areColleagues(user, person) ? '同事' : areSchoolmates(user, person) ? '校友' : '',
  unit_school: placeNameOf(person),
  num: fansOf(person).length,
  /** Who follows whom. 0: the user doesn't follow this person, 1: only the user follows, 2: they follow each other */
  type: follows(user, person.id) ? (follows(person, user.id) ? 2 : 1) : 0,
})
