/// <reference types="vite/client" />

declare module 'hls.js/light' {
  export { default } from 'hls.js'
}

/** The part of the cloud video service's player that we use. The player comes without types. */
declare module 'aliyun-aliplayer' {
  export default class Aliplayer {
    constructor(options: {
      /** The id of the element that the player fills. */
      id: string
      vid: string
      playauth: string
      /** Tells the player that the video may be encrypted. */
      encryptType: 1
      license?: { domain: string; key: string }
      /** The address of the folder from which the player loads further scripts and pictures of its own. */
      assetPrefix: string
      swScriptURL: string
      cover?: string
      autoplay: boolean
      preload: boolean
      width: string
      height: string
      language: string
      skinLayout: object[]
    })
    on(event: 'error' | 'sourceloaded', listener: () => void): void
    on(
      event: 'settingSelected',
      listener: (event: { paramData: { type: string; text: string } }) => void,
    ): void
    getCurrentQuality(): { definition: string }
    dispose(): void
  }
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
  readonly VITE_VIDEO_LICENSE_DOMAIN: string
  readonly VITE_VIDEO_LICENSE_KEY: string
  readonly VITE_STORE_PACKAGE: string
}
