import { storedUser } from '@/modules/session/user'
import { $http, apis, recordOf } from '@/request/api'
import { buildUrl } from '@/runtime/url'
import { followedSince, followMoment } from './follow'

/** A person as the server lists them: suggested, followed, following or found. */
export interface PersonRecord {
  id: number
  avatar: string
  nickname: string
  /** a short tag */
  label?: string
  /** where they work or studied */
  unit_school?: string
  /** how many follow this person */
  num?: number | string
  /** Only in suggestions: 0 as long as the user doesn't follow the person. */
  status?: number | string
  /**
   * Whether the user follows the person, the person follows the user, or both. The numbers for that differ from list to
   * list.
   */
  type?: number | string
}

export interface Person extends PersonRecord {
  num: number
  status: number
  type: number
  /**
   * The `followMoment()` before the list was requested. If the user has followed or unfollowed the person since, that
   * counts, and not the list.
   */
  asked: number
}

/**
 * The people in a server's answer. `asked`: the `followMoment()` before the request. It is needed if the user could tap
 * follow buttons before the answer came.
 */
export const peopleOf = (records: PersonRecord[] | null | undefined, asked = followMoment()): Person[] =>
  (records ?? []).map(person => ({
    ...person,
    num: Number(person.num) || 0,
    status: Number(person.status) || 0,
    type: Number(person.type) || 0,
    asked,
  }))

/** People whom the user may know; undefined when the request failed. */
export async function askSuggestions(request = $http): Promise<Person[] | undefined> {
  const asked = followMoment()
  const answer = recordOf(await request<{ lists?: PersonRecord[] }>(apis.messagePeople))
  return answer?.lists && peopleOf(answer.lists, asked)
}

/** The route of the user's home page, where friends can follow the user. */
export function ownHomePage(): string {
  const id = storedUser()?.id
  return buildUrl('pages/personal/personal', { id, pid: id })
}

/** The button beside a person. `grey`: the user already follows this person. */
export interface FollowButton {
  word: string
  grey?: boolean
}

const followed: FollowButton = { word: '已关注', grey: true }
const mutual: FollowButton = { word: '互关', grey: true }

const changedStatus = ({ id, asked }: Person) => followedSince(id, asked)

/** The button for people whom the user may know. */
export const asSuggestion = (person: Person): FollowButton =>
  (changedStatus(person) ?? person.status) ? followed : { word: '关注' }

/** The button for people whom the user follows, and for people found by a search. */
export function asFriend(person: Person): FollowButton {
  const type = changedStatus(person) ?? person.type
  if (type === 1) return followed
  return type === 2 ? mutual : { word: '未关注' }
}

/** The button for people who follow the user. */
export function asFan(person: Person): FollowButton {
  const follows = changedStatus(person) ?? person.type !== 1
  return follows ? mutual : { word: '回关' }
}
