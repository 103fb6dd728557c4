/*
 * Answers for the study page: the user's summary, the list of entries, pinning and classes. The
 * lists come from the study data and are cut into pages here. The summary also gathers check-ins,
 * scores, doubts and welfare, and adds an advert for users of level 0.
 */
import { campaignLink } from '../data/campaign'
import { checkinsOf } from '../data/checkins'
import { askedBy } from '../data/doubts'
import { recentScores } from '../data/mockExams'
import { categories, classOf, entriesOf, quickCourses, studyBanner, togglePin } from '../data/study'
import { welfareOf } from '../data/welfare'
import { answer, answerDrawing, pageOf, refuse, success } from '../respond'

/**
 * The place in this list is `user.level`, so levels 1 to 3 share one badge.
 */
const badges = ['普通用户', '臻享会员', '臻享会员', '臻享会员', '体验会员']

answer('study/index', ({ user, request }) =>
  success({
    info: {
      avatar: user.avatar,
      nickname: user.nickname,
      vip_icon: badges[user.level],
      day_num: checkinsOf(user).days.size,
      scores: recentScores(user),
      msg: '每天进步一点点，考试多一分把握',
      doubt_status: askedBy(user).length ? 1 : 0,
      advert_img: user.level ? '' : '/files/study/banner.svg',
      advert_url: campaignLink(request),
      sce: 'study',
    },
    courses: quickCourses(user),
    welfare: welfareOf(user),
  }),
)

answer('study/studies', ({ user, fields }) =>
  success({ types: categories, ...pageOf(entriesOf(user, fields.type, fields.keyword), fields) }),
)

answer('study/top_action', ({ user, fields }) => {
  const isPinned = togglePin(user, Number(fields.id))
  // `togglePin` has three outcomes, and undefined means that there is no such course. A test for
  // any falsy value would also refuse a successful unpinning.
  if (isPinned === undefined) return refuse('课程不存在')
  return success(null, isPinned ? '置顶成功' : '已取消置顶')
})

answer('study/classes', ({ user, fields }) => {
  const found = classOf(user, fields.id)
  if (!found) return refuse('班级不存在')
  // Both lists are cut with the same page fields, so one request moves through videos and exams
  // together.
  const { info, videos, exams } = found
  return success({
    info,
    videos: pageOf(videos, fields).lists,
    exams: pageOf(exams, fields).lists,
  })
})

answerDrawing('files/study/banner.svg', () => studyBanner)
