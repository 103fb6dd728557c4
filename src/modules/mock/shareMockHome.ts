import { app } from '@/app'
import { redirectLink, sharePicture } from '@/platform/share'

/** What the browser's menu sends from the pages of a mock paper: the way to all of them. */
export const shareMockHome = () =>
  app.share('人机模拟考试', '', sharePicture, redirectLink('pages/examination_mock/examination_mock'))
