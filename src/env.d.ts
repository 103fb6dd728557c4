/// <reference types="vite/client" />

declare module 'hls.js/light' {
  export { default } from 'hls.js'
}

interface ImportMetaEnv {
  readonly VITE_API_HOST: string
  readonly VITE_SECOND_HOST: string
  readonly VITE_WEB_URL: string
  readonly VITE_CAMPAIGN_SITES: string
  readonly VITE_APP_SITES: string
  readonly VITE_FILE_HOST: string
  readonly VITE_IMAGE_HOST: string
  readonly VITE_SIMULATOR: string
  readonly VITE_AGREEMENT_SITE: string
  readonly VITE_WECHAT_ACCOUNT: string
  readonly VITE_WECHAT_STORE: string
  readonly VITE_TEACHER_PHONE: string
  readonly VITE_NEW_YEAR_PLAN_END: string
  readonly VITE_TEACHER_PLAN_END: string
  readonly VITE_AGREEMENT_PHONE: string
  readonly VITE_LESSON_COVER: string
  readonly VITE_NO_PRIZE_AWARD: string
  readonly VITE_STORE_PACKAGE: string
}
