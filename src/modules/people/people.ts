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
  /** Suggestions alone: 0 as long as the user doesn't follow them. */
  status?: number | string
  /** How the person and the user stand to each other; each list has its own numbers. */
  type?: number | string
}

export interface Person extends PersonRecord {
  num: number
  status: number
  type: number
  /** The `followMoment()` at which the server was asked: what the user has done since counts more. */
  asked: number
}

/** The people of an answer. `asked`: the `followMoment()` before the request, if the user could tap meanwhile. */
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

/** Where friends can follow the user. */
export function ownHomePage(): string {
  const id = storedUser()?.id
  return buildUrl('pages/personal/personal', { id, pid: id })
}

/** The button beside a person. Grey: the user follows them already. */
export interface FollowButton {
  word: string
  grey?: boolean
}

const followed: FollowButton = { word: '已关注', grey: true }
const mutual: FollowButton = { word: '互关', grey: true }

const changedStatus = ({ id, asked }: Person) => followedSince(id, asked)

/** For people whom the user may know. */
export const asSuggestion = (person: Person): FollowButton =>
  (changedStatus(person) ?? person.status) ? followed : { word: '关注' }

/** For those whom the user follows, and for people found by a search. */
export function asFriend(person: Person): FollowButton {
  const type = changedStatus(person) ?? person.type
  if (type === 1) return followed
  return type === 2 ? mutual : { word: '未关注' }
}

/** For those who follow the user. */
export function asFan(person: Person): FollowButton {
  const follows = changedStatus(person) ?? person.type !== 1
  return follows ? mutual : { word: '回关' }
}
