import { offerShare } from '@/modules/webpages/offerShare'
import { redirectLink, sharePicture } from '@/platform/share'

/**
 * For pages about a single mock exam: if the user shares such a page by WeChat's menu, the link leads to the page that
 * lists mock exams by subject.
 */
export const shareMockHome = () =>
  offerShare('人机模拟考试', '', sharePicture, redirectLink('pages/examination_mock/examination_mock'))
