/*
 * Builds a fixed set of sample teachers, compilations and short videos, and turns them into the
 * records that the app gets. The tables at the top are expanded once, when the module loads, and
 * refer to each other by ids derived from row positions. What changes later is kept apart: each
 * user's marks, and the counts of views and shares. The record functions add both to the base
 * numbers each time they run, so a toggled mark shows up in the next record without any total
 * being updated.
 */
import { picture } from '../pictures'
import { atStart, remembered } from '../respond'
import { sampleUser, type User, users } from '../users'
import { courseItem, courseOf, lectures } from './courses'
import { productOf } from './goods'
import { commentCount } from './videoComments'

interface Teacher {
  id: number
  name: string
  signature: string
  labels: string[]
  /** The badge on the teacher's picture. 0: none, 1: new, 2: popular */
  badge: number
  /** The ids of the teacher's courses, question banks and e-books. The app shows each of the three lists in a tab. */
  works: [courses: number[], banks: number[], books: number[]]
}

/**
 * A row's position sets the teacher's id, so a new teacher belongs at the end. Inserting one
 * earlier would hand videos and compilations to the wrong teachers. A row with only a name gets an
 * empty signature and no labels.
 */
const teacherRows: [name: string, signature?: string, ...labels: string[]][] = [
  ['陈静', '临床带教二十年，把心电图讲成故事。', '主任护师', '内科护理', '心电图'],
  ['周敏', '基础护理没有小事，每一步都有理由。', '副主任护师', '基础护理'],
  ['李文博', '数字记不住？换成生活里的事就记住了。', '内分泌专科'],
  ['孙晓燕', '手术室出身，专讲操作题。', '主管护师', '外科护理'],
  ['王海', '急诊十五年，只讲考场和抢救室都用得上的。', '急救'],
  ['赵雅琴'],
  ['林可', '新生儿科护士长，两个孩子的妈妈。', '儿科护理'],
  ['郑伟民', '一分钟一个药名。', '药理'],
  ['何田田', '产房里的笑声最好听。', '妇产科护理', '助产士'],
  ['吴桐', '陪你把错题再错一遍，然后再也不错。', '题型精讲'],
  ['许知远'],
  ['高敏', '考过的人讲考试。', '备考规划'],
  ['方圆', '护理伦理与法规，其实最好拿分。', '法规'],
  ['欧阳若兰', '慢一点，稳一点。', '精神科护理', '心理护理', '社区护理'],
]

/**
 * The first teacher has a fixed list of works. Every fifth one (9005 and 9010) has none, so that
 * empty tabs occur too, and the others get one lecture and one e-book. Badges go round in the
 * order 0, 2, 1.
 */
export const videoTeachers = teacherRows.map(
  ([name, signature = '', ...labels], i): Teacher => ({
    id: 9001 + i,
    name: `${name}老师`,
    signature,
    labels,
    badge: [0, 2, 1][i % 3]!,
    works:
      i === 0
        ? [[201, 203, 211, 212, 213], [101], []]
        : i % 5 === 4
          ? [[], [], []]
          : [[lectures[i % lectures.length]!.id], [], [301]],
  }),
)

/**
 * `Number` lets an id that arrives as text match, so "9003" finds the third teacher. A missing id
 * becomes NaN, which equals nothing, and the result is undefined.
 */
export const videoTeacherOf = (id: unknown) => videoTeachers.find(teacher => teacher.id === Number(id))

/**
 * The first number is the teacher's place in `teacherRows`, counted from 1. The third row thus
 * becomes compilation 803 of teacher 9001. `as const` keeps each row a pair of number and string,
 * which the addition below needs to pass the type check.
 */
export const compilations = (
  [
    [1, '心电图三分钟'],
    [1, '心内科护士的一天：从交班到查房，都是考点'],
    [1, '电解质口诀'],
    [2, '基础护理操作'],
    [3, '血糖管理'],
    [4, '手术室里的考点'],
    [5, '急救一分钟'],
    [7, '儿科数字'],
    [8, '药名记忆法'],
    [9, '产程全解'],
    [10, '错题回炉'],
    [12, '倒计时一百天'],
    [13, '法规速记'],
  ] as const
).map(([teacher, title], i) => ({ id: 801 + i, title, user_id: 9000 + teacher }))

/**
 * Also takes undefined, for a video without a compilation, and then finds nothing.
 */
export const compilationOf = (id: unknown) => compilations.find(other => other.id === Number(id))

/**
 * Optional extras of a video. Values given here replace the computed defaults in `shortVideos`.
 */
interface Row {
  views?: number
  likes?: number
  comments?: number
  /** The id of the course or product that the video advertises. */
  sells?: { course: number } | { product: number }
  /**
   * The full id, like 801, unlike the teacher's number in the same row, which counts from 1.
   */
  compilation?: number
  top?: boolean
}

/**
 * Topics are separated by spaces. Ids follow the order of the rows, and `videoMarks` names 702 and
 * 716 directly, so new videos should go at the end.
 */
const rows: [teacher: number, topics: string, description: string, rest?: Row][] = [
  [
    1,
    '心电图 循环',
    '三分钟记住心律失常的心电图特点，考试再也不怕看图题',
    { views: 12_345, likes: 999, sells: { course: 101 }, compilation: 801, top: true },
  ],
  [2, '输液反应', '静脉输液反应的处理顺序', { views: 99_999, likes: 9999, compilation: 804 }],
  [3, '血糖监测', '血糖监测的四个时间点', { views: 860, compilation: 805 }],
  [
    4,
    '无菌技术 操作 外科护理',
    '无菌技术操作易错点合集：这五步最容易丢分',
    { views: 102_400, likes: 12_345, sells: { product: 503 }, compilation: 806 },
  ],
  [1, '', '低钾血症的心电图：T波低平、U波出现', { compilation: 801 }],
  [5, '急救', '成人心肺复苏：30比2，100到120，5到6厘米', { compilation: 807 }],
  [6, '老年护理', '老年人跌倒后，先评估再搬动'],
  [7, '儿科', '新生儿黄疸，什么时候算病理性', { compilation: 808, sells: { course: 220 } }],
  [8, '药理', '洋地黄中毒，最先出现的是胃肠道反应', { compilation: 809 }],
  [9, '妇产', '三个产程怎么分，一张图说清', { compilation: 810 }],
  [10, '错题', '“首先”“首要”“最重要”，三个词三种答案', { compilation: 811 }],
  [11, '', '夜班后怎么复习'],
  [12, '备考', '还有一百天，每天两小时怎么分', { compilation: 812, sells: { product: 504 } }],
  [13, '法规', '护士执业注册的有效期是几年'],
  [14, '心理护理', '抑郁症患者最危险的时段是清晨'],
  [1, '心电图', '室颤还是室速？先看波形规不规则', { compilation: 801 }],
  [1, '电解质', '高钾血症四步处理，顺序不能乱', { compilation: 803 }],
  [1, '电解质', '补钾四不宜，一句话记住', { compilation: 803, views: 310_000, likes: 45_000 }],
  [1, '查房', '早上七点半，心内科护士在看什么', { compilation: 802 }],
  [2, '操作', '铺床也考？备用床、暂空床、麻醉床的区别', { compilation: 804 }],
  [2, '操作', '口腔护理溶液这样选', { compilation: 804 }],
  [2, '给药', '青霉素皮试：0.1毫升里有多少单位', { compilation: 804 }],
  [3, '血糖监测', '低血糖先补糖，再找原因', { compilation: 805 }],
  [3, '胰岛素', '胰岛素先抽短效还是先抽长效', { compilation: 805 }],
  [4, '引流', '胸腔闭式引流管脱出，第一步做什么', { compilation: 806 }],
  [4, '烧伤', '成人烧伤面积：三三三、五六七', { compilation: 806 }],
  [5, '急救', '海姆立克法，婴儿和成人不一样', { compilation: 807 }],
  [5, '急救', '有机磷中毒，阿托品化看这五点', { compilation: 807 }],
  [7, '儿科', '小儿体重、身长、头围公式，一次背完', { compilation: 808 }],
  [7, '儿科', '囟门什么时候闭合', { compilation: 808 }],
  [8, '药理', '硝酸甘油为什么要舌下含服', { compilation: 809 }],
  [9, '妇产', '胎盘早剥和前置胎盘，疼不疼是关键', { compilation: 810 }],
  [10, '错题', '题干里的年龄和时间，都不是白给的', { compilation: 811 }],
  [12, '备考', '考前一周，只看这三样', { compilation: 812 }],
  [14, '心理护理', '精神分裂症的思维障碍，举例说明'],
  [2, '隔离', '三种隔离衣什么时候穿', { compilation: 804 }],
  [4, '外科护理', '术后第一天下床，为什么'],
]

const upright = { play_url: '/files/media/upright.webm', duration: 12, screen_status: 0 }
/**
 * Videos take these files in turn. Four of the six places are upright, so the fifth and sixth
 * video of each round are the wide ones.
 */
const files = [
  upright,
  upright,
  upright,
  upright,
  { play_url: '/files/media/lesson.webm', duration: 120, screen_status: 1 },
  { play_url: '/files/media/stream.m3u8', duration: 60, screen_status: 1 },
]

/**
 * `rest` is spread last so that its numbers win over the defaults. The fifth video (i = 4) gives
 * no numbers and gets 984 views, 168 likes and an age of 117 hours. It has no topics either, so
 * its cover shows the teacher's name.
 */
export const shortVideos = rows.map(([teacher, topics, description, rest], i) => {
  const topic = topics.split(' ').filter(Boolean)
  const file = files[i % files.length]!
  return {
    id: 701 + i,
    user_id: 9000 + teacher,
    topic,
    description,
    cover_url: picture(
      file.screen_status ? 'course' : 'upright',
      topic[0] ?? videoTeachers[teacher - 1]!.name,
    ),
    ...file,
    views: 300 + 171 * i,
    likes: 20 + 37 * i,
    /** Hours since the video was created. */
    age: 5 + i * i * 7,
    ...rest,
  }
})

export type SampleVideo = (typeof shortVideos)[number]

export const shortVideoOf = (id: unknown) => shortVideos.find(video => video.id === Number(id))

/**
 * The ids of the videos and compilations that a user has liked or collected, and of the teachers whom the user follows.
 */
export const videoMarks = (user: User) =>
  remembered(user, 'shortVideos', () => {
    // Only the sample user starts with marks; the sets of all others start empty. Video 702 is
    // liked but not collected, 716 is both, so the app's different states can be seen.
    const isKnown = user === sampleUser
    return {
      liked: new Set(isKnown ? [702, 716] : []),
      collected: new Set(isKnown ? shortVideos.filter((_, i) => i % 3 !== 1).map(({ id }) => id) : []),
      compilations: new Set(isKnown ? compilations.filter((_, i) => i !== 1).map(({ id }) => id) : []),
      followed: new Set(isKnown ? videoTeachers.filter((_, i) => i !== 3).map(({ id }) => id) : []),
    }
  })

type Marks = ReturnType<typeof videoMarks>

/**
 * Counts the users who have this mark by going through all of them on each call.
 */
const marked = (kind: keyof Marks, id: number) => users.filter(user => videoMarks(user)[kind].has(id)).length

/** Turns a user's like, bookmark or follow on, or off if it is on already. `status` 1 means that it is on now. */
export function toggleMark(user: User, kind: keyof Marks, id: number): { status: 0 | 1 } {
  const marks = videoMarks(user)[kind]
  // `delete` returns true only if the id was in the set, so this one call both checks the mark and
  // removes it.
  if (marks.delete(id)) return { status: 0 }
  marks.add(id)
  return { status: 1 }
}

/** Views and shares since the server began, by the video's id. */
export const viewCounts = new Map<number, number>()
export const shareCounts = new Map<number, number>()
// The maps are emptied, not replaced, because other modules may hold the same exported objects.
atStart(() => {
  viewCounts.clear()
  shareCounts.clear()
})

export const countOne = (counts: Map<number, number>, id: number) => counts.set(id, (counts.get(id) ?? 0) + 1)

const viewsOf = ({ id, views }: SampleVideo) => views + (viewCounts.get(id) ?? 0)
const likesOf = ({ id, likes }: SampleVideo) => likes + marked('liked', id)
/**
 * Starts from a third of the base likes, rounded down: 999 likes give 333. A user's new like
 * doesn't change this number.
 */
const collectedOf = ({ id, likes }: SampleVideo) => Math.floor(likes / 3) + marked('collected', id)

const sum = <T>(items: T[], count: (item: T) => number) =>
  items.reduce((total, item) => total + count(item), 0)

/**
 * Keeps the four fields in the record even when a video advertises nothing.
 */
const nothingSold = { product_id: 0, product_type: 0, product_image: '', product_title: '' }

function soldWith({ sells }: SampleVideo) {
  if (!sells) return nothingSold
  const isCourse = 'course' in sells
  // Each id in `sells` must exist among the courses or products. Otherwise there is nothing to
  // destructure, and every list with this video fails.
  const { id, cover_img, title } = isCourse ? courseOf(sells.course)! : productOf(sells.product)!
  return { product_id: id, product_type: isCourse ? 1 : 2, product_image: cover_img, product_title: title }
}

const faceOf = (teacher: Teacher) => ({
  avatar: picture('teacher', teacher.name[0]!),
  nickname: teacher.name,
})

/** A short video in the form in which the app gets it, in every list of videos. */
export function videoRecord(user: User, video: SampleVideo) {
  const { id, user_id, cover_url, description, play_url, duration, screen_status, topic } = video
  // These sets belong to the user who asks and decide the status fields. The totals below count
  // the marks of all users.
  const { liked, collected, followed } = videoMarks(user)
  return {
    id,
    video_id: `vod-${id}`,
    play_url,
    cover_url,
    description,
    topic,
    duration,
    screen_status,
    top_status: video.top ? 1 : 0,
    create_time: Math.floor(Date.now() / 1000 - video.age * 3600),
    user_id,
    ...faceOf(videoTeacherOf(user_id)!),
    follow_status: followed.has(user_id) ? 1 : 0,
    like_status: liked.has(id) ? 1 : 0,
    like_num: likesOf(video),
    collect_status: collected.has(id) ? 1 : 0,
    collect_num: collectedOf(video),
    comment_num: commentCount(id),
    share_num: Math.floor(video.likes / 9) + (shareCounts.get(id) ?? 0),
    view_num: viewsOf(video),
    ...soldWith(video),
    compilation_id: video.compilation ?? 0,
    compilation_title: compilationOf(video.compilation)?.title ?? '',
  }
}

/**
 * Compares strictly, so the id must be a number already, unlike in `videoTeacherOf`.
 */
export const videosOf = (teacher: number) => shortVideos.filter(({ user_id }) => user_id === teacher)

export const videosIn = (compilation: number) =>
  shortVideos.filter(video => video.compilation === compilation)

/** The videos that a search finds: the text is in their description, their topics or their teacher's name. */
export const foundVideos = (keyword: string) =>
  shortVideos.filter(({ description, topic, user_id }) =>
    [description, ...topic, videoTeacherOf(user_id)!.name].some(text => text.includes(keyword)),
  )

/**
 * The totals are summed over the teacher's videos and are 0 without any. `follow_num` holds the
 * views, while `followed_num` holds the followers: teacher 9003 starts at 360, plus one for each
 * user who follows.
 */
export function teacherPage(user: User, teacher: Teacher) {
  const { id, name, signature, labels } = teacher
  const videos = videosOf(id)
  return {
    id,
    name,
    signature,
    labels,
    avatar: faceOf(teacher).avatar,
    background: picture('banner', ''),
    follow_status: videoMarks(user).followed.has(id) ? 1 : 0,
    like_num: sum(videos, likesOf),
    collect_num: sum(videos, collectedOf),
    follow_num: sum(videos, viewsOf),
    followed_num: 120 * (id % 10) + marked('followed', id),
  }
}

export const worksOf = (user: User, { works }: Teacher) =>
  ['课程', '题库', '电子书'].map((name, i) => ({
    type: i + 1,
    name,
    num: works[i]!.length,
    items: works[i]!.map(id => {
      // Question banks and e-books are looked up as courses too, so all three lists in `works` may
      // only hold ids that `courseOf` knows.
      const course = courseOf(id)!
      return { ...courseItem(user, course), sale_num: course.sold }
    }),
  }))

export function compilationRecord(user: User, compilation: (typeof compilations)[number]) {
  const { id, title, user_id } = compilation
  // No row names compilation 813, so its list is empty, and its views and number of videos are 0.
  const videos = videosIn(id)
  return {
    id,
    title,
    user_id,
    ...faceOf(videoTeacherOf(user_id)!),
    view_num: sum(videos, viewsOf),
    video_num: videos.length,
    collect_status: videoMarks(user).compilations.has(id) ? 1 : 0,
  }
}
