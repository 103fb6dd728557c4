import type { VideoLesson } from '@/modules/lessonVideos/videoCourse'
import { serverNow } from '@/utils/clock'

/** A lesson of a study plan: a video, or a quiz if `video_length` is 0. */
export interface PlanLesson extends Pick<VideoLesson, 'id' | 'name' | 'video_length' | 'view_rate'> {
  done_num: number
  exam_num: number
  /** How many percent of the answered questions were right. */
  done_rate: number
}

export const isVideo = ({ video_length }: PlanLesson) => video_length > 0

/** How many milliseconds are left until a day like "2022/02/08" begins in Beijing. 0 once the day has begun. */
export function msUntil(date: string): number {
  const [year, month, day] = date.split('/').map(Number)
  return Math.max(0, Date.UTC(year!, month! - 1, day, -8) - serverNow())
}

/** The exam that a plan prepares for, as its poster names it. */
export const examOf = (type?: number) => (type === 3 ? '初级护师' : type === 4 ? '主管护师' : '护士资格')
