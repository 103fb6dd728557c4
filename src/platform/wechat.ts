/** What a page opened in the WeChat browser can ask of it. */
export interface PageShare {
  title: string
  desc: string
  link: string
  imgUrl: string
}

type Shared = PageShare & { success(): void; cancel(): void }

export interface WechatSdk {
  ready(fn: () => void): void
  updateAppMessageShareData(share: Shared): void
  updateTimelineShareData(share: Shared): void
  /** The stand-in alone opens its menu; in WeChat the user does. */
  openPageMenu?(): void
}

declare global {
  interface Window {
    wx?: WechatSdk
  }
}

/** Says what the page menu's share sends; `onResult` hears 1 when the user shared and 2 when not. */
export function setPageShare(share: PageShare, onResult?: (result: 1 | 2) => void) {
  const sdk = window.wx
  sdk?.ready(() => {
    const shared = {
      ...share,
      imgUrl: share.imgUrl && new URL(share.imgUrl, location.href).href,
      success: () => onResult?.(1),
      cancel: () => onResult?.(2),
    }
    sdk.updateAppMessageShareData(shared)
    sdk.updateTimelineShareData(shared)
  })
}

export const openPageMenu = () => window.wx?.openPageMenu?.()
