import { atStart } from '../respond'
import { regulars, sampleUser, type User } from '../users'
import { dayText, today } from './dates'
import { placeNameOf } from './profiles'

interface Written {
  id: number
  content: string
  author: User
}

export interface Note extends Written {
  /** Id of what the note is about, like a question or a lesson. */
  object_id: number
  create_time: string
  likedBy: Set<User>
  /** How many users had liked the note when the server started. `likedBy` holds those who liked it later. */
  likes: number
  replies: Written[]
}

let lastId = 1000
export const newId = () => ++lastId

export const written = (author: User, content: string): Written => ({ id: newId(), content, author })

/** The text of a sample note. If users have replied to the note, their replies follow, the newest first. */
export type Writing = string | [text: string, ...replies: string[]]

/**
 * Makes notes by several users from `texts`, the newest first. They are about something that is `age` days old, like a
 * news article. The sample user has written the third one. If the notes answer a user's question, `asker` is that
 * user, who has written none of the notes, only replies to them.
 */
export function writings(about: number, texts: Writing[], age: number, asker?: User): Note[] {
  const others = regulars.filter(user => user !== sampleUser && user !== asker)
  const authorOf = (place: number) => others[(place + about) % others.length]!
  return texts.map((text, i) => {
    const [content, ...replies] = typeof text === 'string' ? [text] : text
    const repliers = [asker ?? authorOf(i + 1), sampleUser]
    return {
      ...written(i === 2 && asker !== sampleUser ? sampleUser : authorOf(i), content),
      object_id: about,
      create_time: dayText(new Date(), -Math.floor((age * (i + 1)) / (texts.length + 1))),
      likes: i ? (i * 7) % 12 : 18,
      likedBy: new Set(),
      replies: replies.map((reply, n) => written(repliers[n]!, reply)),
    }
  })
}

/** Writes a reply under a note, and returns the reply's id. */
export function replyTo(note: Note, author: User, content: string): number {
  const reply = written(author, content)
  note.replies.unshift(reply)
  return reply.id
}

/** Adds the user's like to a note, or takes it back. Returns whether the user likes the note now. */
export function toggleLike({ likedBy }: Note, user: User): boolean {
  if (likedBy.delete(user)) return false
  likedBy.add(user)
  return true
}

const writtenRecord = ({ id, content, author }: Written) => ({
  id,
  content,
  member_id: author.id,
  nickname: author.nickname,
})

/** A note with its replies and likes, as the server sends it to `user`. */
export const noteRecord = (user: User, note: Note) => ({
  ...writtenRecord(note),
  object_id: note.object_id,
  avatar: note.author.avatar,
  unit_school: placeNameOf(note.author),
  create_time: note.create_time,
  like_num: note.likes + note.likedBy.size,
  like_status: note.likedBy.has(user) ? 1 : 0,
  replies: note.replies.map(writtenRecord),
  reply_num: note.replies.length,
})

/** Keeps all notes on one kind of thing, like questions or lessons. `seeds` makes the notes that are there at first. */
export function noteBoard(seeds: (about: number) => Note[]) {
  const board = new Map<number, Note[]>()
  atStart(() => board.clear())
  const all = () => [...board.values()].flat()

  function on(about: number): Note[] {
    if (!board.has(about)) board.set(about, seeds(about))
    return board.get(about)!
  }

  function add(author: User, about: number, content: string) {
    on(about).unshift({
      ...written(author, content),
      object_id: about,
      create_time: today(),
      likes: 0,
      likedBy: new Set(),
      replies: [],
    })
  }

  /** Removes a note or reply that the user has written. False when the user has written nothing with this id. */
  function remove(user: User, id: unknown): boolean {
    const lists = [...board.values(), ...all().map(({ replies }) => replies)]
    for (const list of lists) {
      const place = list.findIndex(item => item.id === Number(id) && item.author === user)
      if (place < 0) continue
      list.splice(place, 1)
      return true
    }
    return false
  }

  const find = (id: unknown) => all().find(note => note.id === Number(id))

  return { on, all, find, add, remove }
}
