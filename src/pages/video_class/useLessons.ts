import { computed, reactive, ref, watch } from 'vue'
import { lastLessons } from '@/modules/lessonVideos/lastLessons'
import { keepPosition, type Watched } from '@/modules/lessonVideos/progress'
import { lessonTexts, type VideoCourse, type VideoLesson } from '@/modules/lessonVideos/videoCourse'
import { platform } from '@/platform/device'
import type { Player, PlayerOptions } from '@/platform/host'
import { createPlayer, type Source } from '@/platform/player'
import { $http, $quiet, apis, type Http, recordOf, type ServerAnswer } from '@/request/api'
import { retryText } from '@/request/blocked'
import { useReload } from '@/request/reload'
import { msg } from '@/runtime/feedback'
import { onHide, onUnload, usePage } from '@/runtime/page'
import { topPage } from '@/runtime/stack'

interface LessonsAnswer {
  info?: VideoCourse
  lists?: VideoLesson[]
  /**
   * The price of all lessons that the user doesn't own yet. Missing if they own them all, or if the course is sold only
   * as a whole.
   */
  single?: { remaining_price: string }
}

interface VideoInfo {
  id: number
  video_id?: string
  /** Where the video is stored. 1: at a cloud service for videos, else: on another server */
  url_type: number
  encrypt?: string
  video_url: string
  cover_img?: string
  /** The second of the video at which the user stopped last time. */
  view_length: number
}

interface VideoAnswer {
  info?: VideoInfo
  /** The address of the video in each quality. */
  lists?: { Definition: string; PlayURL: string }[]
}

const askForVideo = (lesson: VideoLesson, request: Http) =>
  request<VideoAnswer>(
    apis.courseVideoInfo,
    { chapter_id: lesson.id },
    { tellsRefusal: lesson.video_length === 0 },
  )

const videoIn = (res: ServerAnswer<VideoAnswer>) => recordOf(res, lessonTexts, 'Definition', 'PlayURL')

/**
 * The video's id at the cloud video service. Undefined if the video is stored elsewhere, and always on iPhones: these
 * play every video by its address.
 */
const cloudIdOf = ({ url_type, video_id }: VideoInfo) =>
  platform() !== 'ios' && url_type === 1 ? video_id : undefined

function addressesOf({ info, lists }: VideoAnswer): Record<string, string> {
  if (cloudIdOf(info!) || info!.encrypt !== 'HLSEncryption') return { '': info!.video_url }
  return Object.fromEntries((lists ?? []).map(({ Definition, PlayURL }) => [Definition, PlayURL]))
}

/** Whether the server says that the lesson has no video, by a refusal or by an answer without a video. */
function lacksFilm(res: ServerAnswer<VideoAnswer>): boolean {
  const { info, lists } = videoIn(res) ?? {}
  return res?.code === 0 || (res?.code === 1 && !info?.video_id && !info?.video_url && !lists?.length)
}

/** What the player needs for the video of a lesson. Undefined if the server gives no key for an encrypted video. */
async function sourceOf(lesson: VideoLesson, answer: VideoAnswer): Promise<Source | undefined> {
  const { encrypt = '' } = answer.info!
  const video_id = cloudIdOf(answer.info!)
  if (video_id && ['HLSEncryption', 'AliyunVoDEncryption'].includes(encrypt)) {
    const renew = async () =>
      recordOf(await $http<{ auth: string }>(apis.courseVideoUrl, { video_id }), 'auth')?.auth
    const auth = await renew()
    return auth ? { id: video_id, auth, renew } : undefined
  }
  return {
    definitions: addressesOf(answer),
    async renew() {
      const newest = videoIn(await askForVideo(lesson, $quiet))
      return newest?.info && addressesOf(newest)
    },
  }
}

/**
 * `from`: the second of the video at which the player starts. By default, a lesson goes on where the user stopped
 * watching it, and the free trial of a lesson starts at 0.
 */
type Place = Pick<PlayerOptions, 'from' | 'autoplay'>

interface Hooks {
  /** The element that holds the player. */
  box: () => HTMLElement
  /** Called when the user taps a lesson that has to be bought. */
  onLocked: () => void
  onTrialOver: () => void
}

/** The lessons of a chapter, and the player for one of them. At every pause, the position in the lesson is saved. */
export function useLessons({ box, onLocked, onTrialOver }: Hooks) {
  const page = usePage()
  const { course_id, chapter_id } = page.query

  const info = ref<VideoCourse>()
  const lists = ref<VideoLesson[]>([])
  const single = ref<LessonsAnswer['single']>()
  /** The lesson in the player. `currentVideo`: what the server says about its video. */
  const currentLesson = ref<VideoLesson>()
  const currentVideo = ref<VideoInfo>()
  /** The index of the lesson that the user tapped or skipped to last. Users who buy a single lesson get this one. */
  const chosen = ref(0)
  /** The text in place of the player that says why nothing plays. */
  const trouble = ref('')
  /** Whether the lesson consists only of a quiz, without a video. */
  const isQuiz = ref(false)

  let player: Player | undefined
  /** The second at which the player ends a trial. 0: it plays the whole lesson. */
  let limit = 0
  /**
   * `taps` goes up when the user chooses a lesson, `starts` when a lesson is started, and both when the user leaves the
   * page. Before a request, one of the two is noted. If it has gone up by the time the server responds, the user has
   * moved on, and the response is ignored.
   */
  let taps = 0
  let starts = 0

  const load = useReload<LessonsAnswer>(
    async request =>
      recordOf(
        await request<LessonsAnswer>(apis.courseChapterVideoChild, { course_id, chapter_id }),
        lessonTexts,
      ),
    (answer, isRenewal) => {
      const chosenId = lists.value[chosen.value]?.id
      info.value = answer.info
      // If the free trial of a lesson has ended on this page, it stays over when the lessons load again, although the
      // server still offers it.
      const isOver = (id: number) => isRenewal && lists.value.some(one => one.id === id && !one.try_num)
      lists.value = (answer.lists ?? []).map(one => (isOver(one.id) ? { ...one, try_num: 0 } : one))
      single.value = answer.single
      if (isRenewal && (isQuiz.value || (currentVideo.value && !trouble.value))) {
        const same = (id?: number) => lists.value.find(lesson => lesson.id === id)
        currentLesson.value = same(currentLesson.value!.id) ?? currentLesson.value
        choose(same(chosenId) ?? currentLesson.value!)
        return
      }
      const first = lists.value.find(lesson => lesson.id === chosenId && !isLocked(lesson)) ?? firstLesson()
      if (first) start(first, {}, $quiet)
    },
    { once: true },
  )

  const isBought = computed(() => !!info.value?.buy_status)

  const isOwned = ({ lock_status }: VideoLesson) => isBought.value || !!lock_status

  const isLocked = (lesson: VideoLesson) => !isOwned(lesson) && !(lesson.try_num > 0)

  /** The length of a lesson's trial in seconds. 0: the user owns the lesson, or it has no trial. */
  const trialOf = (lesson: VideoLesson) => (isOwned(lesson) ? 0 : Math.max(0, lesson.try_num))

  function firstLesson(): VideoLesson | undefined {
    // Some links name a lesson instead of a chapter in `chapter_id`.
    const named = lists.value.find(({ id }) => id === Number(chapter_id))
    if (named && !isLocked(named)) return named
    if (!isBought.value) return lists.value.find(lesson => !isLocked(lesson))
    const last = lastLessons.ofCourse(info.value!.id)
    return lists.value.find(({ id }) => id === last) ?? lists.value[0]
  }

  function choose(lesson: VideoLesson) {
    chosen.value = lists.value.findIndex(({ id }) => id === lesson.id)
  }

  const positionAt = (seconds: number) => ({
    id: currentLesson.value!.id,
    seconds,
    definition: player!.definition(),
  })

  let reports = 0
  /**
   * The app reports to the server how far the user has watched a lesson, and numbers these reports. The server answers
   * with the percentage watched. For each lesson id, this is the number of the report that brought the percentage on
   * screen. If the answer to an earlier report comes later, it is ignored.
   */
  const told = new Map<number, number>()

  /**
   * `report` is a request that tells the server how far the user has watched the current lesson. Waits for the server's
   * answer, and shows the percentage watched that it contains.
   */
  async function showRate<Res extends ServerAnswer<Watched>>(report: Promise<Res>): Promise<Res> {
    const lesson = currentLesson.value!
    const mine = ++reports
    const res = await report
    const rate = recordOf(res)?.rate
    if (rate !== undefined && mine > (told.get(lesson.id) ?? 0)) {
      told.set(lesson.id, mine)
      lesson.view_rate = rate
    }
    return res
  }

  function keepProgress() {
    lastLessons.played(info.value!.id, currentLesson.value!.id)
    const seconds = player!.position()
    if (seconds) showRate(keepPosition(positionAt(seconds)))
  }

  /**
   * Pauses the video and saves its position. This also runs when the user opens another page, because no video may play
   * out of sight.
   */
  function pause() {
    if (player?.pause()) keepProgress()
  }

  function endPlayer() {
    pause()
    player?.end()
    player = undefined
  }

  async function start(lesson: VideoLesson, place: Place = {}, request = $http) {
    const mine = ++starts
    endPlayer()
    currentLesson.value = lesson
    currentVideo.value = undefined
    choose(lesson)
    trouble.value = ''
    isQuiz.value = false
    const endLoading = page.showLoading('切换中...', { mask: true })
    const res = await askForVideo(lesson, request)
    const answer = videoIn(res)
    const source = answer?.info && (await sourceOf(lesson, answer))
    endLoading()
    if (mine !== starts) return
    currentVideo.value = answer?.info
    isQuiz.value = lesson.video_length === 0 && lacksFilm(res)
    if (isQuiz.value) trouble.value = '本节是小结测试，点击开始'
    else if (source) create(lesson, source, answer!.info!, place)
    else trouble.value = (res?.code === 0 && res.msg) || retryText.value
  }

  function create(
    lesson: VideoLesson,
    source: Source,
    { id, video_id, cover_img, view_length }: VideoInfo,
    { from, autoplay }: Place,
  ) {
    limit = trialOf(lesson)
    player = createPlayer(box(), source, {
      cover: cover_img || info.value!.cover_img,
      autoplay,
      from: from ?? (limit ? 0 : view_length),
      limit,
      onPause: keepProgress,
      onEnded() {
        if (!limit || player!.position() < limit) return
        const current = currentLesson.value!
        if (isOwned(current)) return start(current, { from: limit, autoplay: true })
        current.try_num = 0
        onTrialOver()
      },
      onDefinition: definition =>
        $quiet(apis.video_definition, { id, video_id, definition }, { type: 'post' }),
      onNext: playNext,
    })
    if (!player) trouble.value = '当前设备无法播放此视频'
  }

  /**
   * Saves how far the user has watched the current lesson, before another one starts. Returns false if the server
   * doesn't answer: the current lesson then stays open.
   */
  async function leaveLesson(): Promise<boolean> {
    player?.pause()
    const seconds = Math.round(player?.position() ?? 0)
    if (!seconds) return true
    const endLoading = page.showLoading('切换中...')
    const report = $http<Watched>(apis.courseVideoStudy, positionAt(seconds), { type: 'post' })
    const res = await showRate(report)
    endLoading()
    return !!res
  }

  async function play(lesson: VideoLesson) {
    const mine = ++taps
    choose(lesson)
    if (isLocked(lesson)) return onLocked()
    if (lesson.id === currentLesson.value?.id && !trouble.value) {
      // If the user has paid for the lesson while its free trial was playing, the video opens again at the same
      // position, without the trial's time limit.
      if (limit && player && isOwned(lesson)) start(lesson, { from: player.position() })
      return
    }
    const isLeft = !isBought.value || (await leaveLesson())
    if (mine !== taps) return
    if (isLeft) start(lesson)
    else choose(currentLesson.value!)
  }

  function playNext() {
    if (chosen.value >= lists.value.length - 1) return msg('已经是最后一个视频了~')
    taps++
    const lesson = lists.value[++chosen.value]!
    if (isLocked(lesson)) msg('请先购买该节课程')
    else start(lesson)
  }

  onHide(pause)
  // The next page may ask the server how far the user has watched. So `sync` runs `pause` at once, which sends the
  // video's position before that request.
  watch(() => page === topPage(), pause, { flush: 'sync' })
  // `pause` also saves the position in the video. `onHide` and `onUnload` don't run when the browser or the app's web
  // view closes.
  addEventListener('pagehide', pause)
  onUnload(() => {
    removeEventListener('pagehide', pause)
    starts++
    taps++
    endPlayer()
  })

  return reactive({
    load,
    info,
    lists,
    single,
    isBought,
    currentLesson,
    currentVideo,
    chosen,
    trouble,
    isQuiz,
    /** The player's position in seconds. */
    position: () => player?.position() ?? 0,
    isOwned,
    isLocked,
    trialOf,
    choose,
    play,
    pause,
  })
}

export type Lessons = ReturnType<typeof useLessons>
