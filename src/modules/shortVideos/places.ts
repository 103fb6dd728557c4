import { buildUrl } from '@/runtime/url'

interface Place {
  /**
   * A tap on a card opens its video full screen, followed by the other videos of the same place. This gives the query
   * for that page. `of` is the id of the place's teacher or collection, or the searched text.
   */
  feed: (video: number, of?: string | number) => Record<string, string | number | undefined>
  /** Cards show the teacher; a tap there opens the teacher's page. */
  author?: true
  /** A tap on the collection's label opens its page. */
  opensCompilation?: true
  topics?: false
  /** Cards mark the videos that their teacher has pinned to the top. */
  marksTop?: true
}

/** The places where cards of short videos stand, for example a teacher's page. */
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
