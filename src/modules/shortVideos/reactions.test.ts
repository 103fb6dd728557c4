/*
 * Checks that a like ends up on, both on the page and on the server, when the server counted the
 * tap but its answer was lost.
 */
import { expect, test } from 'vitest'
import { emptyPages, openPage } from '../../../tests/openPage'
import { commentLikes, likes } from './reactions'

const video = { id: 5, like_status: 0, like_num: 3 }

test.each([
  ['at once, if the server can tell the state', likes, 'vod/like_action', 1],
  ['after a second tap, if the server can’t tell it', commentLikes, 'vod/comment_like', 3],
])('a like whose answer was lost is shown %s', async (_, kind, path, requests) => {
  let isOn = false
  let isLost = true
  const page = await openPage('/pages/me/me', {
    pages: emptyPages,
    user: { id: 1, token: path },
    answers: {
      [path]: () => {
        isOn = !isOn
        return isLost ? 'offline' : { status: Number(isOn) }
      },
      'vod/index_play': () => ({ lists: [{ ...video, like_status: Number(isOn) }], more: 0 }),
    },
  })
  expect(await kind.toggle(video)).toBeUndefined()
  isLost = false
  // The server goes from on to off with this tap, so `toggle` sends it again: one lost request
  // plus two makes 3.
  if (requests > 1) await kind.toggle(video)
  // 3 loaded likes plus the user's own give 4.
  expect([kind.on(video), kind.num(video), isOn, page.sent(path).length]).toEqual([true, 4, true, requests])
})
