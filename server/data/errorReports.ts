/*
 * Builds the reports that users file about questions and looks up the name of the question
 * concerned. A report starts in `sent`, as not handled and with nothing to read; `handled` copies
 * such a report and adds the outcome. `reportError` puts a new one at the front of the list from
 * `errorReportsOf`, which keeps the newest first.
 */
import { remembered } from '../respond'
import { sampleUser, type User } from '../users'
import { pastTime, timeText } from './dates'
import { newId } from './noteBoards'
import { questionOf } from './questions'

interface ErrorReport {
  id: number
  exam_id: number
  label: string
  content: string
  create_time: string
  /** 0: the report has an answer that the user hasn't read yet */
  read_status: number
  /** What became of the report. 0: not handled yet, 1: accepted, 2: answered, but not accepted */
  status: number
  verify_reason: string
  update_time: string
}

/**
 * `read_status` starts at 1 because there is no answer yet that could count as unread.
 */
const sent = (id: number, exam_id: number, label: string, content: string, time: string): ErrorReport => ({
  id,
  exam_id,
  label,
  content,
  create_time: time.slice(0, 16),
  read_status: 1,
  status: 0,
  verify_reason: '',
  update_time: '',
})

/**
 * The outcome comes after the spread, so it replaces the blanks from `sent`. `read_status` stays
 * 1; report 602 sets it to 0 afterwards to show an unread answer.
 */
const handled = (report: ErrorReport, status: number, verify_reason: string, daysAgo: number) => ({
  ...report,
  status,
  verify_reason,
  update_time: pastTime(daysAgo).slice(0, 16),
})

const seeds = () => [
  sent(601, 15, '错别字', '病史里“伴双下肢水肿”写了两遍', pastTime(1)),
  {
    ...handled(
      sent(
        602,
        5,
        '答案错误',
        '“四定”应该是定时间、定部位、定体位、定血压计，我觉得答案应选 E，解析里写成了 D。',
        pastTime(4),
      ),
      1,
      '解析已更正，感谢指出！奖励的20积分已到账。',
      2,
    ),
    read_status: 0,
  },
  handled(
    sent(603, 13, '题干不全', '没有说是哪一侧的伤口', pastTime(9)),
    2,
    '两侧的处理方法相同，解析里已补充说明。\n仍有疑问可以在题目下留言，老师会回复。',
    8,
  ),
  handled(
    sent(604, 22, '解析不完整', '希望解析也讲讲布类无菌包的有效期', pastTime(30)),
    1,
    '已补充在考点里，感谢建议！',
    28,
  ),
]

/** What a user found wrong with questions, newest first. */
export const errorReportsOf = (user: User) =>
  remembered(user, 'error reports', () => (user === sampleUser ? seeds() : []))

export const reportError = (user: User, exam_id: number, label: string, content: string) =>
  errorReportsOf(user).unshift(sent(newId(), exam_id, label, content, timeText()))

/**
 * Needs a report whose `exam_id` belongs to a known question.
 */
export const nameOfQuestion = ({ exam_id }: ErrorReport) => questionOf(exam_id)!.name
