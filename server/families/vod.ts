/*
 * Answers the app's requests about short videos, their teachers, compilations and comments. A
 * handler typically looks up the record that the request names, refuses if there is none, and
 * otherwise builds its answer for the user who asks. The action paths change marks, counts and
 * comments in the data modules. The lists read those marks and comments again at each request, so
 * their answers hold no state of their own.
 */
import { seenGuides } from '../data/guides'
import {
  compilationOf,
  compilationRecord,
  compilations,
  countOne,
  foundVideos,
  type SampleVideo,
  shareCounts,
  shortVideoOf,
  shortVideos,
  teacherPage,
  toggleMark,
  videoMarks,
  videoRecord,
  videosIn,
  videosOf,
  videoTeacherOf,
  videoTeachers,
  viewCounts,
  worksOf,
} from '../data/shortVideos'
import {
  addText,
  commentOf,
  commentRecord,
  commentsOf,
  replyOf,
  toggleLike,
  writtenRecord,
} from '../data/videoComments'
import { answer, type Call, morePages, refuse, success } from '../respond'

/**
 * These refusals are built once and returned by several handlers, so a handler must not alter
 * them.
 */
const noVideo = refuse('视频不存在')
const noTeacher = refuse('老师不存在')
const noCompilation = refuse('合集不存在')

/**
 * Cuts out the page before it builds records, so only the videos on that page are looked up for
 * the user.
 */
const videoPage = ({ fields, user }: Call, videos: SampleVideo[]) => {
  const { lists, more } = morePages(videos, fields)
  return { lists: lists.map(video => videoRecord(user, video)), more }
}

/**
 * Keeps the order of `shortVideos`, not the order in which the user collected them.
 */
const collectedBy = ({ user }: Call) => {
  const { collected } = videoMarks(user)
  return shortVideos.filter(({ id }) => collected.has(id))
}

/**
 * Makes the server send a feed of short videos at `path`: first the video that the user has tapped, then the others
 * from `source`. `source` returns undefined if, for example, the teacher doesn't exist. `tapped` is the name of the
 * request's field with the id of the tapped video.
 */
function feed(path: string, source: (call: Call) => SampleVideo[] | undefined, tapped: 'id' | 'vid') {
  answer(path, call => {
    const id = call.fields[tapped]
    const first = shortVideoOf(id)
    // The tapped video is left out here because it is put in front below. The comparison is by
    // identity, so `source` must return the same objects as `shortVideoOf`, not copies. With video
    // 5 tapped, 1 to 6 become 5, 1, 2, 3, 4, 6. This happens before paging, so requests for later
    // pages need the same id, or the rows would shift.
    const others = source(call)?.filter(video => video !== first)
    if (!others || (id && !first)) return noVideo
    return success({
      info: { guide_status: seenGuides(call.user).has(3) ? 1 : 0 },
      ...videoPage(call, first ? [first, ...others] : others),
    })
  })
}

feed('vod/play', () => shortVideos, 'id')
feed('vod/index_play', () => shortVideos, 'id')
// An unknown teacher makes this undefined, which `feed` refuses. A teacher without videos gives an
// empty array, which is truthy and so counts as a valid feed.
feed('vod/teacher_play', ({ fields }) => videoTeacherOf(fields.id) && videosOf(Number(fields.id)), 'vid')
feed('vod/compilation_play', ({ fields }) => compilationOf(fields.id) && videosIn(Number(fields.id)), 'vid')
feed('vod/search_play', ({ fields }) => foundVideos(String(fields.keyword)), 'vid')
feed('vod/collect_play', collectedBy, 'id')

answer('vod/index', call => success({ lists: videoPage(call, shortVideos).lists }))

answer('vod/search', call => {
  const { keyword } = call.fields
  return keyword ? success(videoPage(call, foundVideos(String(keyword)))) : refuse('请输入')
})

answer('vod/follow_video', call => {
  const { followed } = videoMarks(call.user)
  return success(
    videoPage(
      call,
      shortVideos.filter(({ user_id }) => followed.has(user_id)),
    ),
  )
})

answer('vod/follow_teacher', ({ fields, user }) => {
  // The marks hold teacher ids, the same numbers that videos carry as `user_id`.
  const { followed } = videoMarks(user)
  const teachers = videoTeachers.filter(({ id }) => followed.has(id))
  const rows = teachers.map(teacher => {
    const { id, name, avatar } = teacherPage(user, teacher)
    return { id, name, avatar, badge_type: teacher.badge }
  })
  return success(morePages(rows, fields))
})

answer('vod/collect_video', call => success(videoPage(call, collectedBy(call))))

answer('vod/collect_compilation', ({ fields, user }) => {
  // Renamed because `compilations` would hide the imported list, which the next statement filters.
  const { compilations: collected } = videoMarks(user)
  const rows = compilations
    .filter(({ id }) => collected.has(id))
    .map(compilation => compilationRecord(user, compilation))
  return success(morePages(rows, fields))
})

answer('vod/teacher', ({ fields, user }) => {
  const teacher = videoTeacherOf(fields.id)
  return teacher ? success({ info: teacherPage(user, teacher) }) : noTeacher
})

answer('vod/courses', ({ fields, user }) => {
  const teacher = videoTeacherOf(fields.id)
  return teacher ? success({ lists: worksOf(user, teacher) }) : noTeacher
})

/**
 * A teacher's videos whose text contains the keyword. Pinned ones come first, then the oldest (`sort` 1: the newest).
 */
answer('vod/dynamic', ({ fields, user }) => {
  const teacher = videoTeacherOf(fields.id)
  if (!teacher) return noTeacher
  const newestFirst = Number(fields.sort) === 1
  const keyword = String(fields.keyword ?? '')
  // `filter` makes a new array, so sorting leaves the teacher's own list alone. A missing `top`
  // counts as 0. For ages 3 and 10, `sort` 1 gives 3 - 10 = -7, so the video of age 3 comes first;
  // otherwise the difference is 7 and age 10 leads.
  const videos = videosOf(teacher.id)
    .filter(({ description }) => description.includes(keyword))
    .sort(
      (a, b) =>
        Number(b.top ?? false) - Number(a.top ?? false) || (newestFirst ? a.age - b.age : b.age - a.age),
    )
  return success({
    compilations: compilations
      .filter(({ user_id, title }) => user_id === teacher.id && title.includes(keyword))
      .map(({ id, title }) => ({ id, title })),
    lists: videos.map(video => videoRecord(user, video)),
  })
})

answer('vod/compilation', ({ fields, user }) => {
  const compilation = compilationOf(fields.id)
  if (!compilation) return noCompilation
  return success({
    info: compilationRecord(user, compilation),
    lists: videosIn(compilation.id).map(video => videoRecord(user, video)),
  })
})

answer('vod/like_action', ({ fields, user }) => {
  const video = shortVideoOf(fields.id)
  // Passes the id of the record found, not the one from the request, which may be text. The marks
  // are looked up with `has(id)`, where "5" and 5 differ.
  return video ? success(toggleMark(user, 'liked', video.id)) : noVideo
})

answer('vod/collect_action', ({ fields, user }) => {
  const video = shortVideoOf(fields.id)
  return video ? success(toggleMark(user, 'collected', video.id)) : noVideo
})

answer('vod/compilation_collect', ({ fields, user }) => {
  const compilation = compilationOf(fields.id)
  return compilation ? success(toggleMark(user, 'compilations', compilation.id)) : noCompilation
})

answer('vod/follow_action', ({ fields, user }) => {
  const teacher = videoTeacherOf(fields.id)
  return teacher ? success(toggleMark(user, 'followed', teacher.id)) : noTeacher
})

// Neither count looks at the user, so repeated requests from one person are counted again. `as
// const` keeps each pair a tuple; otherwise `path` and `counts` would share one mixed type.
for (const [path, counts] of [
  ['vod/view_action', viewCounts],
  ['vod/share_action', shareCounts],
] as const) {
  answer(path, ({ fields }) => {
    const video = shortVideoOf(fields.id)
    if (!video) return noVideo
    countOne(counts, video.id)
    return success()
  })
}

const noComment = refuse('评论不存在')
const badText = refuse('请输入1到200字')

answer('vod/comment', ({ fields, user }) => {
  const video = shortVideoOf(fields.id)
  if (!video) return noVideo
  const rows = commentsOf(video.id).map(comment => commentRecord(user, comment))
  return success(morePages(rows, fields))
})

answer('vod/reply', ({ fields, user }) => {
  const comment = commentOf(fields.comment_id)
  if (!comment) return noComment
  const rows = comment.replies.map(reply => writtenRecord(user, reply))
  return success(morePages(rows, fields))
})

answer('vod/comment_action', ({ fields, user }) => {
  const video = shortVideoOf(fields.id)
  if (!video) return noVideo
  // `addText` gets the video's own list to add to, and returns nothing if it rejects the text. The
  // new comment needs its own empty `replies`, because `vod/reply` and `vod/reply_action` use that
  // list without checking for it.
  const comment = addText(commentsOf(video.id), user, fields.content, { replies: [] })
  return comment ? success({ result: commentRecord(user, comment) }) : badText
})

answer('vod/reply_action', ({ fields, user }) => {
  const comment = commentOf(fields.comment_id)
  if (!comment) return noComment
  // A reply gets no `replies` of its own, so answers go only one level deep.
  const reply = addText(comment.replies, user, fields.content, {})
  return reply ? success({ result: writtenRecord(user, reply) }) : badText
})

answer('vod/comment_like', ({ fields, user }) => {
  const comment = commentOf(fields.comment_id)
  return comment ? success(toggleLike(comment, user)) : noComment
})

answer('vod/reply_like', ({ fields, user }) => {
  // Looked up without its comment, so a reply's id must be unique across all comments.
  const reply = replyOf(fields.reply_id)
  return reply ? success(toggleLike(reply, user)) : noComment
})
