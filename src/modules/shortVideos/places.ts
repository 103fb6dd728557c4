import { buildUrl } from '@/runtime/url'

interface Place {
  /** What the feed is given: it begins with the tapped video and goes on with what stands here. */
  feed: (video: number, of?: string | number) => Record<string, string | number | undefined>
  /** The teacher stands on the card and leads to their page. */
  author?: true
  /** So does the collection's label to its own. */
  opensCompilation?: true
  topics?: false
  /** Videos that their teacher put first say so. */
  marksTop?: true
}

/** Where cards of short videos stand. `of`: the teacher or collection whose videos these are, or the searched text. */
const places = {
  follows: { feed: id => ({ type: 1, id }), author: true, opensCompilation: true },
  teacher: { feed: (vid, id) => ({ type: 2, id, vid }), marksTop: true },
  compilation: { feed: (vid, id) => ({ type: 3, id, vid }) },
  search: { feed: (vid, keyword) => ({ type: 4, vid, keyword }), author: true, opensCompilation: true },
  collected: { feed: id => ({ type: 5, id }), opensCompilation: true, topics: false },
} satisfies Record<string, Place>

export type PlaceName = keyof typeof places

export const placeOf = (name: PlaceName): Place => places[name]

export const feedRoute = (name: PlaceName, video: number, of?: string | number) =>
  buildUrl('/pages/short_video/short_video', placeOf(name).feed(video, of))
