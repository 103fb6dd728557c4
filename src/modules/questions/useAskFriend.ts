import { reactive } from 'vue'
import { edition } from '@/config/edition'
import { storedUser } from '@/modules/session/user'
import { offerPage } from '@/modules/webpages/offerShare'
import { sharePage } from '@/modules/webpages/webpages'
import type { ShareResult } from '@/platform/host'
import { sharePicture } from '@/platform/share'
import { msg } from '@/runtime/feedback'
import { buildUrl } from '@/runtime/url'

interface Options {
  /**
   * Whether a link that is shared from a browser leads through redirect.html. Without that, WeChat may cut off the
   * link's route (see `redirectLink`). Default: true
   */
  wrapped?: boolean
  /** Hides the `AskFriendHint` once WeChat reports that the user has shared the question or cancelled. */
  hintGoes?: boolean
}

function invitationTo(id: number | string) {
  const nickname = storedUser()?.nickname ?? ''
  return {
    title: `${nickname}邀请你来答题`,
    summary: `${nickname}邀请你来一起做题，一起进步！`,
    imageUrl: sharePicture,
    route: buildUrl('pages/analysis_one/analysis_one', { id }),
  }
}

/** Makes WeChat's menu share the question on screen, as the button "问朋友" does. */
export const offerQuestion = (id: () => number | string | undefined) =>
  offerPage(() => {
    const shown = id()
    return shown ? invitationTo(shown) : undefined
  })

/**
 * For the button "问朋友" ("ask a friend"), which sends a question to a friend. In browsers, only the browser's own menu
 * can share. So the page also needs an `AskFriendHint`, which tells the user to open that menu.
 */
export function useAskFriend({ wrapped, hintGoes }: Options = {}) {
  function onResult(result: ShareResult) {
    if (hintGoes) friend.hintShown = false
    if (result === 'cancelled' && edition() === 'web') msg('取消分享')
  }
  const friend = reactive({
    hintShown: false,
    share(id: number | string) {
      friend.hintShown = sharePage(invitationTo(id), { wrapped, onResult })
    },
  })
  return friend
}

export type AskFriend = ReturnType<typeof useAskFriend>
