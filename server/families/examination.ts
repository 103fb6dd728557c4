/*
 * Serves the national mock exams, which users reach through a chat group or through a teacher's
 * invitation. Each handler first looks up the group, teacher, exam or paper named in the request
 * and returns a ready-made refusal if it is missing. After that come the cover, the paper in
 * parts, the explanations and finally the poster with the result. The poster's QR code leads back
 * to the group or teacher that the user came from.
 */
import { partsOf, simulationPaper } from '../data/mockPapers'
import {
  examOf,
  examOfPaper,
  groupOf,
  nationalCover,
  nationalExams,
  nationalResult,
  registrations,
  rowOf,
  statusOf,
  teacherOf,
} from '../data/nationalExams'
import { questionsFor } from '../data/questions'
import { scoreSheet } from '../data/scoreSheet'
import { drawPicture, qrPicture } from '../pictures'
import { answer, answerDrawing, type Call, type Envelope, refuse, success } from '../respond'

const noExam = refuse('考试不存在')
const noGroup = refuse('考试群不存在')
const noTeacher = refuse('老师不存在')
const noResult = refuse('考试记录不存在')

answer('examination/index', () =>
  success({ info: { title: '全国护理专业技术资格模考' }, lists: nationalExams.map(rowOf) }),
)

answer('examination/middle', ({ fields }) => {
  const teacher = teacherOf(fields.tid)
  if (!teacher) return noTeacher
  const { tid, nickname, img, formal } = teacher
  // A missing `type` becomes NaN, which equals no subject, so the list is empty and `share_status`
  // is 0.
  const subject = Number(fields.type)
  return success({
    info: {
      title: `${nickname} 邀请你参加全国模考`,
      tid,
      share_status: Number(subject === formal),
      er_code: img,
    },
    lists: nationalExams.filter(exam => exam.subject === subject).map(rowOf),
  })
})

answer('examination/info', ({ fields }) => {
  // An unknown group and an exam that the group doesn't have end in the same refusal.
  const info = groupOf(fields.gid)?.exams.find(({ cid }) => cid === Number(fields.cid))
  return info ? success({ info }) : noGroup
})

answer('examination/exam', ({ fields, user }) => {
  const group = groupOf(fields.gid)
  if (!group) return noGroup
  // The id is looked up in the group's own list first, so the id of an exam outside the group
  // never reaches `examOf`.
  const exam = examOf(group.exams.find(({ id }) => id === Number(fields.id))?.id)
  return exam ? success(nationalCover(user, exam)) : noExam
})

answer('examination/middle_exam', ({ fields, user }) => {
  const teacher = teacherOf(fields.tid)
  const exam = examOf(fields.id)
  if (!teacher) return noTeacher
  if (!exam) return noExam
  const { info, lists } = nationalCover(user, exam)
  return success({ info: { ...info, tid: teacher.tid }, lists })
})

answer('examination/exams', ({ fields }) => {
  const teacher = teacherOf(fields.tid)
  const paper = simulationPaper(fields.id)
  if (!teacher) return noTeacher
  // `fields.id` names a paper here, not an exam as in `examination/middle_exam`. A simulation
  // paper that belongs to no national exam is refused too.
  if (!paper || !examOfPaper(paper.id)) return noExam
  const { set_id, exam_minutes } = paper
  return success({ info: { id: set_id, exam_minutes, er_code: teacher.img }, lists: partsOf(paper) })
})

answer('examination/parse', ({ fields, user }) => {
  const exam = examOfPaper(fields.id)
  // The way goes from paper id to exam and back to the paper that the exam names, so papers
  // outside the national exams have no explanations here.
  const paper = simulationPaper(exam?.paper)
  if (!exam || !paper) return noExam
  // The explanations would give the answers away, so they stay closed until the exam's status is
  // 3.
  if (statusOf(exam) !== 3) return refuse('考试结束后查看解析')
  return success({
    info: { name: exam.title, course_id: 101 },
    lists: questionsFor(user, paper.questions),
  })
})

/** The poster with a user's result. Its QR code opens `route`, where others can take the same exam. */
function posterOf({ fields, user, request }: Call, route: string): Envelope {
  const result = nationalResult(user, fields.exam_id)
  if (!result) return noResult
  // The name given at registration comes before the nickname. Because the route starts with `/#`,
  // `new URL` keeps only the origin of the request address and drops its path and query.
  return success({
    info: {
      poster: '/files/national/sheet.svg',
      avatar: user.avatar,
      title: '我的全国模考成绩',
      username: registrations(user).record?.username ?? user.nickname,
      name: result.paper.name,
      score: result.score,
      er_code: qrPicture(new URL(`/#/pages/subscribe/${route}`, request.url).href),
    },
  })
}

answer('examination/exam_result', call => {
  const { exam_id, gid } = call.fields
  const group = groupOf(gid)
  if (!group) return noGroup
  // Goes from the result to its paper, to the exam, and then to the group's entry for that exam,
  // because the link needs the entry's `cid`. A result from an exam that this group doesn't have
  // counts as not found.
  const sat = examOfPaper(nationalResult(call.user, exam_id)?.paper.id)
  const exam = group.exams.find(({ id }) => id === sat?.id)
  return exam ? posterOf(call, `model?cid=${exam.cid}&gid=${gid}`) : noResult
})

answer('examination/middle_result', call => {
  const { tid } = call.fields
  return teacherOf(tid) ? posterOf(call, `subscribe2?tid=${tid}&exam=1`) : noTeacher
})

answerDrawing('files/national/sheet.svg', () => scoreSheet)

/** Pictures that chats show beside shared links. */
const shared = { share: '模', junior: '初', senior: '主', teacher: '师', app: '岚' }
for (const [name, sign] of Object.entries(shared))
  answerDrawing(`files/static/national/${name}.png`, () => drawPicture('teacher', sign))
