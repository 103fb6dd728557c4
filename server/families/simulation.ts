import { answer, refuse, success } from '../answers'
import { attemptsLeft, mockResults, sittings } from '../data/mockExams'
import { coverOf, monthlyExams, monthlyPaper } from '../data/mockPapers'
import { picture, qrPicture } from '../pictures'

answer('simulation/month', () =>
  success({
    info: {
      title: `${new Date().getMonth() + 1}月 护士资格全真模考`,
      course_img: qrPicture('每月模考直播间'),
      teacher_img: picture('banner', '陈静老师\n每月带你讲透模考卷'),
    },
    lists: monthlyExams.map(({ id, title: name }) => ({ id, name })),
  }),
)

answer('simulation/info', ({ fields, user }) => {
  const exam = monthlyExams.find(({ id }) => id === Number(fields.id))
  if (!exam) return refuse('考试不存在')
  const { id, title, paper: paper_id } = exam
  const paper = monthlyPaper(paper_id)
  if (!paper) return success({ info: { id, title }, lists: [] })
  const { info, lists } = coverOf(paper)
  const last = mockResults(user, paper).at(-1)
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

for (const [name, answerer] of Object.entries(sittings(monthlyPaper))) answer(`simulation/${name}`, answerer)
