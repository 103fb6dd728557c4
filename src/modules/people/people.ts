import { storedUser } from '@/modules/session/user'
import { $http, apis, recordOf } from '@/request/api'
import { buildUrl } from '@/runtime/url'
import { followedSince, followMoment } from './follow'

/** A person in one of the server's lists: the user's friends or followers, suggestions, or the results of a search. */
export interface PersonRecord {
  id: number
  avatar: string
  nickname: string
  /** A short text beside the name, like "同事" (colleague). */
  label?: string
  /** The place where the person works or has studied. */
  unit_school?: string
  /** How many users follow this person. */
  num?: number | string
  /** Whether the user follows this person. 0: no, else yes. Only sent when the server suggests people to follow. */
  status?: number | string
  /**
   * Whether the user follows the person, the person follows the user, or both. What each number means differs from list
   * to list: see `asFriend` and `asFan`.
   */
  type?: number | string
}

export interface Person extends PersonRecord {
  num: number
  status: number
  type: number
  /**
   * When this person's data were requested from the server, as a number from `followMoment()`. If the user has followed
   * or unfollowed the person since then, `status` and `type` are out of date.
   */
  asked: number
}

/**
 * Reads the people from a server's answer. `asked` tells when the request was sent, as a number from `followMoment()`:
 * the answer may lack what the user has changed by follow buttons since then. `asked` can be left out if the user
 * couldn't tap any follow button before the answer came.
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

/** The button beside a person in the sheet that `PeopleStrip` opens, with people whom the user may know. */
export const asSuggestion = (person: Person): FollowButton =>
  (changedStatus(person) ?? person.status) ? followed : { word: '关注' }

/**
 * The button beside a person in the list of people whom the user follows, and on the page to search for people. In the
 * list, "未关注" (not followed) stands beside those whom the user has just unfollowed.
 */
export function asFriend(person: Person): FollowButton {
  const type = changedStatus(person) ?? person.type
  if (type === 1) return followed
  return type === 2 ? mutual : { word: '未关注' }
}

/**
 * The button beside somebody who follows the user. It offers to follow them back, or says that the user already does.
 */
export function asFan(person: Person): FollowButton {
  const follows = changedStatus(person) ?? person.type !== 1
  return follows ? mutual : { word: '回关' }
}
