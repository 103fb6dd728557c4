import type { VideoLesson } from '@/modules/lessonVideos/videoCourse'
import { serverNow } from '@/utils/clock'

/** A lesson of a study plan: a video, or a quiz when it has no length. */
export interface PlanLesson extends Pick<VideoLesson, 'id' | 'name' | 'video_length' | 'view_rate'> {
  done_num: number
  exam_num: number
  /** Percent. */
  done_rate: number
}

export const isVideo = ({ video_length }: PlanLesson) => video_length > 0

/** To the midnight in Beijing at which a day ("2022/02/08") begins; 0 once it has. */
export function msUntil(date: string): number {
  const [year, month, day] = date.split('/').map(Number)
  return Math.max(0, Date.UTC(year!, month! - 1, day, -8) - serverNow())
}

/** A plan's poster names the exam. */
export const examOf = (type?: number) => (type === 3 ? '初级护师' : type === 4 ? '主管护师' : '护士资格')
