import { buildUrl } from '@/runtime/url'

interface Place {
  /**
   * A tap on a card opens its video full screen, followed by the other videos of the same list. This function returns
   * the query for the page that plays them. `of` tells whose list it is: the id of the teacher or of the collection of
   * videos. For search results, it is the searched text.
   */
  feed: (video: number, of?: string | number) => Record<string, string | number | undefined>
  /** true: each video's card shows the teacher. A tap on the teacher's name opens the teacher's page. */
  author?: true
  /** A tap on the name of the collection to which the video belongs opens the collection's page. */
  opensCompilation?: true
  topics?: false
  /** true: if a teacher has pinned a video to the top, its card is marked "置顶". */
  marksTop?: true
}

/** The lists of short videos that use `VideoCard`, for example the list on a teacher's page. */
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
