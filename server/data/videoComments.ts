import { atStart } from '../respond'
import { regulars, type User } from '../users'
import { newId } from './noteBoards'

interface Written {
  id: number
  author: User
  content: string
  /** When the text was written, in seconds since 1970. */
  time: number
  likedBy: Set<User>
  /** How many likes the text had from the start. Later likes are in `likedBy`. */
  likes: number
}

interface VideoComment extends Written {
  replies: Written[]
}

/** Sample comments that fit any video. There are enough of them that no video shows the same comment twice. */
const comments = [
  '终于听懂了！以前只会死记。',
  '昨天模考就考到了这个。',
  '老师讲得真清楚，求多更新。',
  '夜班休息看一条，刚刚好。',
  '原来我一直记反了，现在不会了。',
  '收藏了，考前再看一遍。',
  '一分钟讲完我半天没看懂的一页书。',
  '我们带教老师也是这么教的。',
  '看完马上去做了五道题，全对！',
  '语速刚好，不用倒回去。',
  '转给同宿舍的三个人了。',
  '去年要是看到这条，就不会丢那两分。',
  '第三遍了，每遍都有新收获。',
  '能不能把要点打在字幕上？想截图。',
]
const replies = [
  '同感！',
  '一起加油，今年一定过。',
  '老师主页里还有一条讲得更细。',
  '谢谢，记下了。',
  '我也是看了这条才明白。',
  '哈哈，说的就是我。',
  '考完来报喜！',
  '已经抄在本子上了。',
  '多看两遍就熟了。',
  '我们科的人都在看。',
  '加一。',
  '明天考核，希望抽到这个。',
]

let boards = new Map<number, VideoComment[]>()
atStart(() => {
  boards = new Map()
})

const written = (content: string, author: User, hours: number, likes = 0): Written => ({
  id: newId(),
  author,
  content,
  time: Math.floor(Date.now() / 1000) - hours * 3600,
  likedBy: new Set(),
  likes,
})

const authorAt = (i: number) => regulars[i % regulars.length]!

/** How many sample comments each video gets. After the fourth video, the numbers start again from the first. */
const sizes = [14, 3, 0, 6]
/** How many replies each sample comment gets. After the third comment, the numbers start again from the first. */
const threads = [3, 0, 12]

/** What was written about a video, the newest first. */
export function commentsOf(video: number): VideoComment[] {
  const known = boards.get(video)
  if (known) return known
  const board = Array.from({ length: sizes[(video - 701) % sizes.length]! }, (_, i) => ({
    ...written(comments[(i + video) % comments.length]!, authorAt(i + 1), 2 + i * i * 5, (i * 7) % 23),
    replies: Array.from({ length: threads[i % threads.length]! }, (_, j) =>
      written(replies[(i + j) % replies.length]!, authorAt(i + j + 2), 1 + i + j, j % 3),
    ),
  }))
  boards.set(video, board)
  return board
}

export const commentCount = (video: number) =>
  commentsOf(video).reduce((count, { replies }) => count + 1 + replies.length, 0)

const everything = () => [...boards.values()].flat()

/**
 * Finds a comment by its id. Only the comments on videos that the server has already sent are searched, because the app
 * can't know the ids of others.
 */
export const commentOf = (id: unknown) => everything().find(comment => comment.id === Number(id))

export const replyOf = (id: unknown) =>
  everything()
    .flatMap(({ replies }) => replies)
    .find(reply => reply.id === Number(id))

/**
 * Adds a comment or reply at the top of a list. Undefined if the text is empty or too long. An answer to another reply
 * begins with the name of that reply's author ("@name："), which doesn't count towards the length.
 */
export function addText<Text extends Written>(
  board: Text[],
  author: User,
  content: unknown,
  more: Omit<Text, keyof Written>,
): Text | undefined {
  const text = String(content ?? '')
  const { length } = text.replace(/^@[^：]*：/, '').trim()
  if (!length || length > 200) return undefined
  const entry = { ...written(text, author, 0), ...more } as Text
  board.unshift(entry)
  return entry
}

export function toggleLike(entry: Written, user: User): { status: 0 | 1 } {
  if (entry.likedBy.delete(user)) return { status: 0 }
  entry.likedBy.add(user)
  return { status: 1 }
}

export const writtenRecord = (user: User, { id, author, content, time, likedBy, likes }: Written) => ({
  id,
  avatar: author.avatar,
  nickname: author.nickname,
  content,
  create_time: time,
  like_status: likedBy.has(user) ? 1 : 0,
  like_num: likes + likedBy.size,
})

export const commentRecord = (user: User, comment: VideoComment) => ({
  ...writtenRecord(user, comment),
  reply_num: comment.replies.length,
})
