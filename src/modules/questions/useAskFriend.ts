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
  /** false: browsers share the direct link to the page, not one that goes through a redirect. */
  wrapped?: boolean
  /** Hides the hint as soon as the user has used the browser's menu. */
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

/** Makes the browser's menu share the question on screen, as "问朋友" does. */
export const offerQuestion = (id: () => number | string | undefined) =>
  offerPage(() => {
    const shown = id()
    return shown ? invitationTo(shown) : undefined
  })

/**
 * "问朋友": sends one question to a friend. In browsers, the page also needs an `AskFriendHint`, because only the
 * browser's menu can share there.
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
