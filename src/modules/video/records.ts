export interface VideoCourse {
  id: number
  title: string
  cover_img: string
  virtual_sale_num: number
  /** Lessons of the whole course. */
  node_num: number
  buy_status: number
  /** Of one lesson, where they are also sold singly. */
  single_price?: string
}

export interface VideoChapter {
  id: number
  name: string
  node_num: number
  /** Percent; "" for none. */
  view_rate: number | string
  /** Lessons that can be tried. */
  try_num: number
  /** 1: holds lessons; else it is itself one */
  node_type: number
}

export interface VideoLesson {
  id: number
  name: string
  /** Seconds. */
  video_length: number
  /** Percent; "" for none. */
  view_rate: number | string
  /** Seconds that can be tried; 0: none. */
  try_num: number
  /** 1: open though the course isn't bought. */
  lock_status: number
}

/** The video of a lesson that stands by itself. */
export interface Film {
  video_url: string
  cover_img?: string
}

/** Fields of these records that read like numbers at times. */
export const videoTexts = ['cover_img', 'single_price', 'remaining_price', 'video_url', 'video_id', 'encrypt']

export const percent = (rate: number | string) => `${(Number(rate) || 0).toFixed(2)}%`
