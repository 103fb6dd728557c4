import { recordOf, type ServerAnswer } from '@/request/api'
import type { PageOfList } from '../lists/usePagedList'

/** A short video. If the server leaves out a field, `videoOf` fills in an empty value, like "" or 0. */
export interface ShortVideo {
  id: number
  /** The id of the video's file at the video service. The app doesn't use it: it knows a short video by its `id`. */
  video_id: string
  play_url: string
  cover_url: string
  description: string
  topic: string[]
  /** How long the video plays, in seconds. */
  duration: number
  /** When the video was published, in seconds since 1970. */
  create_time: number
  /** The shape of the picture. 1: wide, 0: upright. */
  screen_status: number
  /** 1 if the teacher has pinned the video to the top of their list of videos. */
  top_status: number
  /** The id of the teacher who published the video. `nickname` and `avatar` are the teacher's, too. */
  user_id: number
  nickname: string
  avatar: string
  follow_status: number
  like_status: number
  like_num: number
  collect_status: number
  collect_num: number
  comment_num: number
  share_num: number
  view_num: number
  /** What kind of product is on sale with the video. 1: a course, otherwise goods. */
  product_type: number
  product_id: number
  product_image: string
  product_title: string
  compilation_id: number
  compilation_title: string
}

/** A teacher's series of short videos. */
export interface Compilation {
  id: number
  title: string
  user_id: number
  nickname: string
  avatar: string
  view_num: number
  video_num: number
  collect_status: number
}

const emptyVideo: ShortVideo = {
  id: 0,
  video_id: '',
  play_url: '',
  cover_url: '',
  description: '',
  topic: [],
  duration: 0,
  create_time: 0,
  screen_status: 0,
  top_status: 0,
  user_id: 0,
  nickname: '',
  avatar: '',
  follow_status: 0,
  like_status: 0,
  like_num: 0,
  collect_status: 0,
  collect_num: 0,
  comment_num: 0,
  share_num: 0,
  view_num: 0,
  product_type: 0,
  product_id: 0,
  product_image: '',
  product_title: '',
  compilation_id: 0,
  compilation_title: '',
}

/** Fields of a video that must stay text even if they contain only digits. `recordOf` would turn them into numbers. */
export const videoTexts = ['video_id', 'description', 'topic', 'product_title', 'compilation_title']

/** Fills in the fields that the server has left out. */
function videoOf(sent: Partial<ShortVideo>): ShortVideo {
  const fields = Object.entries(emptyVideo).map(([name, empty]) => [
    name,
    sent[name as keyof ShortVideo] || empty,
  ])
  return Object.fromEntries(fields)
}

export const videosOf = (lists: Partial<ShortVideo>[] | null | undefined) => (lists ?? []).map(videoOf)

interface VideoPage<Info> {
  lists?: Partial<ShortVideo>[]
  more?: number
  info?: Info
}

/** Reads one page of a list of videos from the server's answer, in the form that `usePagedList` needs. */
export function videoPage<Info>(res: ServerAnswer<VideoPage<Info>>): PageOfList<ShortVideo, Info> {
  const page = recordOf(res, videoTexts)
  return page && { items: videosOf(page.lists), last: !page.more, info: page.info }
}
