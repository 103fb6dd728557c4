/** The fields of the signed-in user that a link to the web edition may contain besides the session. */
export type UserKey = 'nickname' | 'avatar' | 'id'

interface Shell {
  /** Query keys of the app's page that are passed on to the web page, if they are given. */
  keys?: string[]
  /** Values for those `keys` that aren't given. */
  defaults?: Record<string, string>
  userKeys?: UserKey[]
  /**
   * The page is an exam room. The link then ends with the admission to the exam, as the web page can't read it from the
   * app's storage.
   */
  isExamRoom?: true
  /** The characters that begin the link's query if none of the `keys` is given. "?" by default. */
  start?: string
}

/** Pages for which the phone app shows the web edition in a frame. */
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
