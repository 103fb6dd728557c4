import { insideApp } from '@/config/edition'
import { tellSubjectChanged } from '@/platform/webView'
import { $http, apis, recordOf } from '@/request/api'
import { userChanged } from '@/request/blocked'
import { renewPages, topPage } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'

export interface ExamSubject {
  id: number
  title: string
  /** questions done in it; 0 or absent: none */
  done_num?: number
  /** percent */
  correct_rate?: number
}

export interface SubjectGroup {
  id: number
  title: string
  children: ExamSubject[]
}

/** Nothing after a failure. A group without exams may come without their list. */
export const subjectGroups = async (request = $http) =>
  recordOf(await request<{ lists?: SubjectGroup[] }>(apis.indexBasicList))?.lists?.map(group => ({
    ...group,
    children: group.children ?? [],
  }))

/** The server keeps the subject for the account; true: it does from now on. */
export async function chooseSubject(id: number): Promise<boolean> {
  const page = topPage()
  const res = await $http(apis.indexBasicAction, { id }, { type: 'post' })
  if (res?.code !== 1) return false
  subjectChanged()
  // Whoever has left by then is looking at another page.
  if (page !== topPage()) renewScreen()
  return true
}

/** What was opened for the former subject begins anew, in the app around a web page, too. */
export function subjectChanged() {
  userChanged()
  renewPages()
  if (insideApp()) tellSubjectChanged()
}
