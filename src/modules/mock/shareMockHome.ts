import { offerShare } from '@/modules/webpages/offerShare'
import { redirectLink, sharePicture } from '@/platform/share'

/** Makes the browser's menu share the list of mock papers. Used by all pages of a mock paper. */
export const shareMockHome = () =>
  offerShare('人机模拟考试', '', sharePicture, redirectLink('pages/examination_mock/examination_mock'))
