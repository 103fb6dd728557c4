const env = import.meta.env

const ownOrigin = () => (typeof location === 'undefined' ? '' : location.origin)

/** Hosts are written without a closing "/"; a path alone stands for the app's own origin. */
export const settings = {
  apiHost: env.VITE_API_HOST || '',
  secondHost: env.VITE_SECOND_HOST || '/second',
  webUrl: env.VITE_WEB_URL || ownOrigin(),
  fileHost: env.VITE_FILE_HOST || '/files',
  imageHost: env.VITE_IMAGE_HOST || '/files',
  simulator: env.VITE_SIMULATOR === 'true',
  agreementSite: env.VITE_AGREEMENT_SITE || ownOrigin(),
  wechatAccount: env.VITE_WECHAT_ACCOUNT || '',
  wechatStore: env.VITE_WECHAT_STORE || 'https://apps.apple.com/cn/app/id414478124',
  teacherPhone: env.VITE_TEACHER_PHONE || '',
  agreementPhone: env.VITE_AGREEMENT_PHONE || '',
  lessonCover: env.VITE_LESSON_COVER || '/static/video/cover.jpg',
  newYearPlanEnd: env.VITE_NEW_YEAR_PLAN_END || '2022/02/08',
  teacherPlanEnd: env.VITE_TEACHER_PLAN_END || '2022/02/13',
  noPrizeAward: env.VITE_NO_PRIZE_AWARD || '64e856de8a4db177a25889b5',
  storePackage: env.VITE_STORE_PACKAGE || 'vorl.com.wx',
}
