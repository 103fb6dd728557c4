const env = import.meta.env

const ownOrigin = () => (typeof location === 'undefined' ? '' : location.origin)

const listIn = (text: string) => text.split(' ').filter(Boolean)

/**
 * The settings from `.env`, which explains each of them. Addresses of hosts have no "/" at the end. An address without
 * a host, like "/files", leads to the app's own site.
 */
export const settings = {
  apiHost: env.VITE_API_HOST,
  secondHost: env.VITE_SECOND_HOST || `${env.VITE_API_HOST}/second`,
  webUrl: env.VITE_WEB_URL || ownOrigin(),
  campaignSites: listIn(env.VITE_CAMPAIGN_SITES),
  appSites: listIn(env.VITE_APP_SITES || ownOrigin()),
  fileHost: env.VITE_FILE_HOST,
  imageHost: env.VITE_IMAGE_HOST,
  agreementSite: env.VITE_AGREEMENT_SITE || ownOrigin(),
  wechatAccount: env.VITE_WECHAT_ACCOUNT,
  wechatStore: env.VITE_WECHAT_STORE,
  teacherPhone: env.VITE_TEACHER_PHONE,
  agreementPhone: env.VITE_AGREEMENT_PHONE,
  lessonCover: env.VITE_LESSON_COVER,
  newYearPlanEnd: env.VITE_NEW_YEAR_PLAN_END,
  teacherPlanEnd: env.VITE_TEACHER_PLAN_END,
  noPrizeAward: env.VITE_NO_PRIZE_AWARD,
  videoLicense: env.VITE_VIDEO_LICENSE_KEY
    ? { domain: env.VITE_VIDEO_LICENSE_DOMAIN, key: env.VITE_VIDEO_LICENSE_KEY }
    : undefined,
  storePackage: env.VITE_STORE_PACKAGE,
}
