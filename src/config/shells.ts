/** What a link to the web edition may tell of the signed-in user, after the session. */
export type UserKey = 'nickname' | 'avatar' | 'id'

interface Shell {
  /** Query keys that the web page gets as well, as far as they were given. */
  keys?: string[]
  /** For keys that weren't given. */
  defaults?: Record<string, string>
  userKeys?: UserKey[]
  /** An exam room: the link ends with the admission to it, as the web page's storage is another. */
  isExamRoom?: true
  /** Begins a query without keys of its own; "?" by itself. */
  start?: string
}

/** Pages that the phone app shows as pages of the web edition. */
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
