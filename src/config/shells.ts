/** Data about the signed-in user that a link to the web edition may contain, besides the user's session. */
export type UserKey = 'nickname' | 'avatar' | 'id'

interface Shell {
  /** The names of the query parameters that the app's page passes on to the web page in its frame. */
  keys?: string[]
  /**
   * Query parameters for the web page that the app shows in a frame. They are used if the app's own page was opened
   * without them.
   */
  defaults?: Record<string, string>
  userKeys?: UserKey[]
  /**
   * The page is the room of a mock exam. Its link also contains the user's admission to the exam (name, seat and so
   * on), as the web page can't read it from the app's storage.
   */
  isExamRoom?: true
  /**
   * The link to the web page contains the user's session as a parameter. If this is the link's first parameter, `start`
   * stands before it: "?" by default.
   */
  start?: string
}

/** Pages that the phone app doesn't draw itself: it shows the same page of the web edition in a frame. */
export const shells: Record<string, Shell> = {
  'pages/vip-subject/detail': { keys: ['course_id', 'chapter_id', 'type'] },
  'pages/vip-subject/list': { keys: ['id', 'course_title'] },
  'pages/record/record': { keys: ['type'], defaults: { type: '0' }, userKeys: ['nickname'] },
  'pages/video_class/detail': { keys: ['course_id', 'chapter_id', 'total_length', 'node_num'] },
  'pages/tabbar/member/goodsDetails': { keys: ['id'] },
  'pages/examination_mock/examDetail': { keys: ['id', 'chapter_id', 'type', 'gid', 'tid'], isExamRoom: true },
  'pages/examination_mock/examination_mock': { userKeys: ['nickname', 'avatar'] },
  'pages/practice/practice': { keys: ['type', 'date'], userKeys: ['avatar', 'id'], start: '?&' },
}
