/*
 * Serves the mock exams: the monthly overview, the cover of one exam, the sittings, the user's
 * registration and a poster to share. The ids of national and monthly exams arrive on the same
 * path, which tells them apart by lookup. The registration is stored in the object from
 * `registrations(user)`, from which it is also read.
 */
import { monthlyExamDay } from '../data/dates'
import { attemptsLeft, countedResults, sittings } from '../data/mockExams'
import { coverOf, monthlyExams, simulationPaper } from '../data/mockPapers'
import { mockPoster } from '../data/mockPoster'
import { examOf, nationalCover, registrations } from '../data/nationalExams'
import { drawPicture, picture, qrPicture } from '../pictures'
import { answer, answerDrawing, refuse, success } from '../respond'

// `getMonth` counts from 0, hence the + 1: for a day in March it returns 2, and the title says 3月.
answer('simulation/month', () =>
  success({
    info: {
      title: `${monthlyExamDay().getMonth() + 1}月 护士资格全真模考`,
      course_img: qrPicture('每月模考直播间'),
      teacher_img: picture('banner', '陈静老师\n每月带你讲透模考卷'),
    },
    lists: monthlyExams.map(({ id, title: name }) => ({ id, name })),
  }),
)

answer('simulation/info', ({ fields, user }) => {
  const national = examOf(fields.id)
  // National exams are searched first, so a national exam would win if a monthly one had the same
  // id.
  if (national) return success(nationalCover(user, national))
  const exam = monthlyExams.find(({ id }) => id === Number(fields.id))
  if (!exam) return refuse('考试不存在')
  const { id, title, paper: paper_id } = exam
  const paper = simulationPaper(paper_id)
  // A monthly exam can be listed without having a paper. It then gets a cover with only its id and
  // title, and no lists.
  if (!paper) return success({ info: { id, title }, lists: [] })
  const { info, lists } = coverOf(paper)
  // This is undefined until the user has a counted result. The cover then shows an empty `exam_id`
  // and a score of 0.
  const last = countedResults(user, paper).at(-1)
  return success({
    info: {
      ...info,
      id,
      chapter_id: paper.id,
      title,
      exam_id: last?.id ?? '',
      score: last?.score ?? 0,
      surplus_num: attemptsLeft(user, paper),
      bu_num: 0,
    },
    lists,
  })
})

// The names of the sittings become the ends of the paths. `simulationPaper` is passed in, so they
// find papers with the same function as the cover above.
for (const [name, answerer] of Object.entries(sittings(simulationPaper)))
  answer(`simulation/${name}`, answerer)

answer('simulation/personal', ({ user }) => success({ info: registrations(user).record ?? null }))

answer('simulation/personal_action', ({ fields, user }) => {
  const { username, mobile } = fields
  if (!username || !mobile) return refuse('请填写姓名和手机号')
  // Each registration replaces the previous one as a whole. `number` comes after the spread, so a
  // number sent by the app can't override it: the user with id 12 gets MK-12 every time.
  registrations(user).record = { ...fields, number: `MK-${user.id}` }
  return success()
})

/**
 * The shared link and the drawing below both use this path, so they can't drift apart.
 */
const poster = 'files/mock/month.svg'

answer(
  'simulation/share',
  ({ request }) => success({ url: new URL(`/${poster}`, request.url).href }),
  'guest',
)

// The link is built on the address of the request, so the poster leads to the same host that
// served it.
answerDrawing(poster, ({ request }) =>
  mockPoster(new URL('/#/pages/examination_mock/month', request.url).href),
)

answerDrawing('files/static/mock/share.png', () => drawPicture('teacher', '考'))
