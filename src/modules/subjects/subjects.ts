import { insideApp } from '@/config/edition'
import { tellSubjectChanged } from '@/platform/webView'
import { $http, apis, recordOf } from '@/request/api'
import { userChanged } from '@/request/blocked'
import { renewPages, topPage } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'

export interface ExamSubject {
  id: number
  title: string
  /** The number of questions that the user has answered in this subject. If there are none, it may be missing. */
  done_num?: number
  /** The percentage of right answers among those that the user has given in this subject. */
  correct_rate?: number
}

export interface SubjectGroup {
  id: number
  title: string
  children: ExamSubject[]
}

/** Loads all exam subjects, in groups; undefined after a failure. The server may leave out empty `children`. */
export const subjectGroups = async (request = $http) =>
  recordOf(await request<{ lists?: SubjectGroup[] }>(apis.indexBasicList))?.lists?.map(group => ({
    ...group,
    children: group.children ?? [],
  }))

/** Stores the exam subject in the user's account. The result says whether that worked. */
export async function chooseSubject(id: number): Promise<boolean> {
  const page = topPage()
  const res = await $http(apis.indexBasicAction, { id }, { type: 'post' })
  if (res?.code !== 1) return false
  subjectChanged()
  // If the user has moved on to another page meanwhile, that page may still show the former subject. So it loads again.
  if (page !== topPage()) renewScreen()
  return true
}

/**
 * Call this when the user's exam subject has changed. The open pages behind the current one load anew, as they still
 * show the former subject. If this is a web page inside the app, the app's own pages load anew, too.
 */
export function subjectChanged() {
  userChanged()
  renewPages()
  if (insideApp()) tellSubjectChanged()
}
