/** What a page opened in the WeChat browser can ask of it. */
export interface PageShare {
  title: string
  desc: string
  link: string
  imgUrl: string
}

interface WechatSdk {
  ready(fn: () => void): void
  updateAppMessageShareData(share: PageShare & { success(): void; cancel(): void }): void
}

declare global {
  interface Window {
    wx?: WechatSdk
  }
}

/** Says what the page menu's share sends; `onResult` hears 1 when the user shared and 2 when not. */
export function setPageShare(share: PageShare, onResult?: (result: 1 | 2) => void) {
  const sdk = window.wx
  sdk?.ready(() =>
    sdk.updateAppMessageShareData({
      ...share,
      success: () => onResult?.(1),
      cancel: () => onResult?.(2),
    }),
  )
}
