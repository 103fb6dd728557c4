import { offerShare } from '@/modules/webpages/offerShare'
import { redirectLink, sharePicture } from '@/platform/share'

/** From all pages of a mock paper, the browser's menu shares the list of papers. */
export const shareMockHome = () =>
  offerShare('人机模拟考试', '', sharePicture, redirectLink('pages/examination_mock/examination_mock'))
