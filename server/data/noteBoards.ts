import { remembered } from '../answers'
import type { User } from '../users'
import { dayText } from './checkins'

interface Reply {
  id: number
  content: string
  member_id: number
  nickname: string
}

export interface Note extends Omit<Reply, 'id'> {
  id: number
  /** What it is about. */
  object_id: number
  avatar: string
  unit_school: string
  create_time: string
  like_num: number
  like_status: number
  replies: Reply[]
}

let lastId = 1000
export const newId = () => ++lastId

/** Writes a reply under a note, and gives its id. */
export function replyTo(note: Note, { id, nickname }: User, content: string): number {
  const written = { id: newId(), content, member_id: id, nickname }
  note.replies.unshift(written)
  return written.id
}

/** Notes on things of one kind, as each user sees and changes them; `seeds` gives those that are there at first. */
export function noteBoard(name: string, seeds: (user: User, about: number) => Note[]) {
  const boardOf = (user: User) => remembered(user, name, () => new Map<number, Note[]>())
  const all = (user: User) => [...boardOf(user).values()].flat()

  function on(user: User, about: number): Note[] {
    const board = boardOf(user)
    if (!board.has(about)) board.set(about, seeds(user, about))
    return board.get(about)!
  }

  function add(user: User, about: number, content: string) {
    on(user, about).unshift({
      id: newId(),
      object_id: about,
      member_id: user.id,
      nickname: user.nickname,
      unit_school: '',
      avatar: user.avatar,
      create_time: dayText(new Date()),
      content,
      like_num: 0,
      like_status: 0,
      replies: [],
    })
  }

  /** Takes away a note or reply of the user; false: there is none. */
  function remove(user: User, id: unknown): boolean {
    const lists = [...boardOf(user).values(), ...all(user).map(({ replies }) => replies)]
    for (const list of lists) {
      const place = list.findIndex(item => item.id === Number(id) && item.member_id === user.id)
      if (place < 0) continue
      list.splice(place, 1)
      return true
    }
    return false
  }

  const find = (user: User, id: unknown) => all(user).find(note => note.id === Number(id))

  return { on, all, find, add, remove }
}
