import { offerShare } from '@/modules/webpages/offerShare'
import { redirectLink, sharePicture } from '@/platform/share'

/**
 * For pages about a single mock exam: if the user shares such a page by WeChat's menu, the link leads to the list of
 * all mock exams.
 */
export const shareMockHome = () =>
  offerShare('人机模拟考试', '', sharePicture, redirectLink('pages/examination_mock/examination_mock'))
