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
  /** Where lessons are sold one by one. */
  single?: { remaining_price: string }
}

interface VideoInfo {
  id: number
  video_id?: string
  /** 1: held by the cloud video service */
  url_type: number
  encrypt?: string
  video_url: string
  cover_img?: string
  /** Seconds: where the user stopped last time. */
  view_length: number
}

interface VideoAnswer {
  info?: VideoInfo
  /** Streams by definition. */
  lists?: { Definition: string; PlayURL: string }[]
}

const askForVideo = (lesson: VideoLesson, request: Http) =>
  request<VideoAnswer>(
    apis.courseVideoInfo,
    { chapter_id: lesson.id },
    { tellsRefusal: lesson.video_length === 0 },
  )

const videoIn = (res: ServerAnswer<VideoAnswer>) => recordOf(res, lessonTexts, 'Definition', 'PlayURL')

/** iPhones have addresses for their own player. */
const cloudIdOf = ({ url_type, video_id }: VideoInfo) =>
  platform() !== 'ios' && url_type === 1 ? video_id : undefined

function addressesOf({ info, lists }: VideoAnswer): Record<string, string> {
  if (cloudIdOf(info!) || info!.encrypt !== 'HLSEncryption') return { '': info!.video_url }
  return Object.fromEntries((lists ?? []).map(({ Definition, PlayURL }) => [Definition, PlayURL]))
}

/** The server says that there is no film, be it by an answer without one. */
function lacksFilm(res: ServerAnswer<VideoAnswer>): boolean {
  const { info, lists } = videoIn(res) ?? {}
  return res?.code === 0 || (res?.code === 1 && !info?.video_id && !info?.video_url && !lists?.length)
}

/** What the player is given for the video of a lesson; nothing: it may not be played. */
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

/** Where a lesson begins, if not where it was left. */
type Place = Pick<PlayerOptions, 'from' | 'autoplay'>

interface Hooks {
  /** Where the player stands. */
  box: () => HTMLElement
  /** A lesson was tapped that has to be bought. */
  onLocked: () => void
  onTrialOver: () => void
}

/** The lessons of a chapter, and the one in the player. What is watched is kept at every pause. */
export function useLessons({ box, onLocked, onTrialOver }: Hooks) {
  const page = usePage()
  const { course_id, chapter_id } = page.query

  const info = ref<VideoCourse>()
  const lists = ref<VideoLesson[]>([])
  const single = ref<LessonsAnswer['single']>()
  /** The lesson in the player, and what its video says. */
  const currentLesson = ref<VideoLesson>()
  const currentVideo = ref<VideoInfo>()
  /** The lesson tapped or stepped to last: what is bought singly. */
  const chosen = ref(0)
  /** In the player's place, why nothing plays. */
  const trouble = ref('')
  /** There is nothing to play, as the lesson holds only a quiz. */
  const isQuiz = ref(false)

  let player: Player | undefined
  /** Where a trial ends in it, in seconds; 0: it plays the whole lesson. */
  let limit = 0
  /** The last tap and the last start count: what was begun before them is dropped. */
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
      // A trial that is over stays so.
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

  /** Seconds after which a lesson ends for who hasn't paid for it. */
  const trialOf = (lesson: VideoLesson) => (isOwned(lesson) ? 0 : Math.max(0, lesson.try_num))

  function firstLesson(): VideoLesson | undefined {
    // Some pages open a lesson by its own id.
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
  /** Which report told how much of a lesson has been seen: an earlier one that comes later is old. */
  const told = new Map<number, number>()

  /** Shows what the server makes of a reported position of the lesson in the player. */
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

  /** Nothing plays on out of sight. */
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

  /** Tells where a bought lesson is left. Without any answer it stays in the player. */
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
      // Paid for after its trial had begun.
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
  // Before the page below asks for its figures.
  watch(() => page === topPage(), pause, { flush: 'sync' })
  // In a web view of the app, and in a browser that is closed, nothing else tells of the end.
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
    /** Seconds that the player has come to. */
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
