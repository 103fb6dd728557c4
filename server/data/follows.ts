import { remembered } from '../answers'
import { regulars, type User, users } from '../users'

/** Ids of those whom a user follows. At first some of the regulars, to and fro. */
const followedBy = (user: User) =>
  remembered(
    user,
    'follows',
    () =>
      new Set(
        regulars.includes(user)
          ? regulars.map(({ id }) => id).filter(id => id !== user.id && (user.id ** 2 + 3 * id + 1) % 8 < 3)
          : [],
      ),
  )

export const follows = (user: User, id: number) => followedBy(user).has(id)

export const followFigures = (user: User) => ({
  followed_num: users.filter(other => follows(other, user.id)).length,
  follow_num: users.filter(({ id }) => follows(user, id)).length,
})

/** Whether the user follows that person now. */
export function turnFollow(user: User, id: number): boolean {
  const followed = followedBy(user)
  if (followed.delete(id)) return false
  followed.add(id)
  return true
}
