import { expect, test } from 'vitest'
import type { Edition } from '@/config/edition'
import { leftover } from '@/request/leftovers'
import { createSampleServer } from '../server/sampleServer'
import { sampleUser, userRecord, users } from '../server/users'
import { markup, open, settleAll, stopTime } from './openEveryPage'
import { closePage, emptyPages, openPage } from './openPage'
import { routeQueries } from './routeQueries'

const first = userRecord(sampleUser)
const second = userRecord(users.find(({ token }) => token === 'second-user')!)

interface Leaving {
  /** The value that is stored. If it is missing, the page itself stores one when the controls in `acts` are tapped. */
  what?: unknown
  acts?: string[]
  route: string
  query?: string
  edition?: Edition
  /** The controls to tap before the page reads the stored value. If missing, the page reads it when it opens. */
  taps?: string[]
}

/** For each storage key, a value that a page stores on the device for one user, and a page that reads this value. */
const left: Record<string, Leaving> = {
  mock: {
    what: { number: '0042', set: '07', changci: '12', shishi: '三', sex: '', id: '7101', type: '' },
    route: 'pages/examination_mock/second',
  },
  posted_exams: {
    what: [{ paper: '601/1//', answers: '[]', before: 1 }],
    route: 'pages/examination_mock/examDetail',
    query: '?id=601&chapter_id=9601&type=1',
    edition: 'web',
    taps: ['知道了', '交卷', '我要交卷', '确认'],
  },
  recordList: {
    what: [{ current: 0, top: true, jump: { type: 1, title: '高频错题', total_num: 3 } }],
    route: 'pages/record/record',
    edition: 'web',
  },
  corseList: { what: [{ id: 102, chapter_id: 2901 }], route: 'pages/vip-subject/list', edition: 'web' },
  video: { what: [{ course_id: 202, chapter: { id: 20220 } }], route: 'pages/video_class/video_class' },
  book: { what: [{ course_id: 302, chapter: { id: 30201 } }], route: 'pages/books_index/books_index' },
  historyCache: { what: ['心衰'], route: 'pages/serch2/serch2' },
  historyVideo: { what: ['心衰'], route: 'pages/short_video/searchvideo' },
  dragon_type: { what: 2, route: 'pages/activity/spring/index' },
  avatar_img: { what: 'data:image/png,x', route: 'pages/me/edit_user_info' },
  logoutInfo: {
    what: { mobile: '13800138000', input_mobile: '13900139000', sms_code: '012345' },
    route: 'pages/bindPhone/logout',
  },
  live_openid: { what: 'openid', route: 'pages/live/index', query: '', edition: 'web' },
  unsavedAnswers: {
    what: {
      'cache/practice 1001': {
        at: Date.now(),
        answers: [{ exam_id: 100101, answer: 'B' }],
        figures: {},
        known: {},
      },
    },
    route: 'pages/vip-subject/detail',
    edition: 'web',
  },
  page: { what: '/pages/order/order_list', route: 'pages/project/project', taps: ['初级护师', '确定'] },
  dailyAnswers: { acts: ['.options button'], route: 'pages/practice/practice', edition: 'web' },
  app_select_address: { what: { id: 2, name: '林建国', type: 0 }, route: 'pages/goods/purchase' },
  open_payments: {
    what: [{ offers: [['course', 105]], order_id: 70001, begun: Date.now(), state: 'made' }],
    route: 'pages/course_purchase/purchase',
  },
  posted_orders: {
    what: { goods: 'goods/501/5011/1,3', after: 80100, sentAt: Date.now() },
    route: 'pages/goods/purchase',
    taps: ['去付款'],
  },
}

type State = 'left' | 'clean' | object

/**
 * Opens the page that reads the storage entry `key`, and returns all that the page shows and sends. `state` says what
 * the entry holds before: the value of the first user ("left"), nothing ("clean"), or a damaged value (the object).
 */
async function visit(key: string, user: Record<string, unknown>, state: State) {
  const { what, acts, route, query = routeQueries[route] ?? '', edition = 'app', taps = [] } = left[key]!
  await closePage()
  // Waits, because the browser may still be going back through the history of the page that was just closed.
  await new Promise(resolve => setTimeout(resolve, 20))
  localStorage.clear()
  sessionStorage.clear()
  const url = `/${route}${query}`
  const openAs = async (user: Record<string, unknown>) => {
    const { fetch } = await createSampleServer()
    return open({ edition, route, url }, fetch, { user })
  }
  if (state === 'left' && acts) {
    const page = await openAs(first)
    for (const target of acts) await page.tap(target)
  } else if (state !== 'clean') {
    await openPage(url, { edition, user: first, pages: emptyPages })
    leftover(key, (_): _ is unknown => true).store(state === 'left' ? what : state)
  }
  const page = await openAs(user)
  for (const target of taps) {
    await page.tap(target)
    await settleAll(page)
  }
  return [
    ...markup(page),
    ...page.stack(),
    ...page.requests.map(({ path, method, fields }) => `${method} ${path} ${JSON.stringify(fields)}`),
  ]
}

test.each(Object.keys(left))(
  'the data stored as %s is used only for its own user, and does no harm when damaged',
  async key => {
    stopTime()
    expect(await visit(key, second, 'left')).toEqual(await visit(key, second, 'clean'))
    const clean = await visit(key, first, 'clean')
    expect(await visit(key, first, 'left')).not.toEqual(clean)
    for (const damaged of [[null], { a: 1 }]) expect(await visit(key, first, damaged)).toEqual(clean)
  },
)
