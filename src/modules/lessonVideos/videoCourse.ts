export interface VideoCourse {
  id: number
  title: string
  cover_img: string
  virtual_sale_num: number
  /** The number of lessons in the whole course. */
  node_num: number
  buy_status: number
  /** The price of a single lesson, if the lessons are also sold one by one. */
  single_price?: string
}

export interface VideoChapter {
  id: number
  name: string
  node_num: number
  /** How much of the chapter the user has watched, in percent. "": nothing yet. */
  view_rate: number | string
  /** Number of lessons that can be tried for free. */
  try_num: number
  /** 1: the chapter contains lessons. Otherwise it is a lesson itself. */
  node_type: number
}

export interface VideoLesson {
  id: number
  name: string
  /** The length in seconds. 0: it is unknown, or the lesson has only a quiz. Sometimes the server omits the field. */
  video_length: number
  /** How much of the lesson the user has watched, in percent. "": nothing yet. */
  view_rate: number | string
  /** How many seconds of the lesson can be watched for free. */
  try_num: number
  /** 1: the user may watch the lesson without having the course, because it is free or was bought singly. */
  lock_status: number
}

/** The video of a lesson, for a page that shows nothing else. */
export interface Film {
  video_url: string
  cover_img?: string
  /** The second of the video at which the user stopped last time. */
  view_length?: number
}

/** Names of fields that must stay texts, even if they look like numbers. `recordOf` would turn them into numbers. */
export const lessonTexts = [
  'cover_img',
  'single_price',
  'remaining_price',
  'video_url',
  'video_id',
  'encrypt',
]

export const percentText = (rate: number | string) => `${(Number(rate) || 0).toFixed(2)}%`
