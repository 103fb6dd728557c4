/*
 * Tests the error report and the media buttons on a small page made for each test, without a real
 * question page. `openWith` mounts what a `setup` function renders and passes on the server's
 * answers. The tests then tap, type and go back like a user, and read the page, the requests and
 * `top().presses`, which is 0 once the layers over the page are closed.
 */
import { expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { pressBack } from '@/runtime/backKey'
import { held } from '../../../tests/held'
import { openPage, type PageOptions } from '../../../tests/openPage'
import ErrorReportSheet from './ErrorReportSheet.vue'
import MediaButton from './MediaButton.vue'
import MediaLayer from './MediaLayer.vue'
import type { QuestionItem } from './questions'
import { useErrorReport } from './useErrorReport'
import { useMedia } from './useMedia'

/** Opens a page that shows what `setup` renders. */
const openWith = (setup: () => () => unknown, answers: PageOptions['answers']) =>
  openPage('/pages/test/test', {
    answers,
    pages: {
      './pages/test/test.vue': async () => ({ default: defineComponent({ setup }) }),
    },
  })

const question = { id: 7 } as QuestionItem

const openReport = (about: QuestionItem, answers: PageOptions['answers'] = {}) =>
  openWith(() => {
    // The header name makes the form take pictures and also decides the default kinds of errors,
    // among them "选项", which is tapped below.
    const report = useErrorReport(({ id }) => ({ course_id: 101, exam_id: id }), {
      pictures: 'WxToken',
    })
    return () => [h('button', { onClick: () => report.open(about) }, '纠错'), h(ErrorReportSheet, { report })]
  }, answers)

test('an error report asks for missing fields, leaves out pictures that failed to upload, and is sent once', async () => {
  let uploads = 0
  const report = held()
  const { pick, tap, type, toast, sent, settle, find, top } = await openReport(question, {
    'base/upload': () => (++uploads === 2 ? { code: 0 } : { url: `/p${uploads}` }),
    'talk/exam_rectify': report.answer,
  })
  await tap('纠错')
  await tap('提交')
  expect(toast()).toBe('请填写完善错误答案和内容')
  await type('textarea', ' 选项 B 与解析不符 ')
  await tap('提交')
  expect(toast()).toBe('请选择错误类型')
  await tap('选项')

  await pick()
  await pick()
  expect(toast()).toBe('上传失败请重试！')
  // Five uploads, of which the second failed, leave /p1, /p3, /p4 and /p5. With these four, the
  // form offers no further upload.
  for (let i = 0; i < 3; i++) await pick()
  expect(sent('base/upload')[0]!.headers.WxToken).toBe('sample-user')
  expect(find('input[type=file]')).toBeUndefined()
  // The selector finds the first picture's button, so /p1 goes and the report names the other
  // three.
  await tap('[aria-label=删除图片]')
  expect(find('input[type=file]')).toBeDefined()

  expect(sent('talk/exam_rectify')).toHaveLength(0)
  // The answer is held until `next`, so the second tap comes while the report is being sent, and
  // `submit` returns at once.
  await tap('提交')
  await tap('提交')
  report.next(null)
  await settle()
  expect(sent('talk/exam_rectify').map(({ fields }) => fields)).toEqual([
    { course_id: 101, exam_id: 7, label: '选项', content: '选项 B 与解析不符', images: '/p3,/p4,/p5' },
  ])
  expect(toast()).toBe('提交成功！')
  expect(top().presses, 'the form is closed').toBe(0)

  await tap('纠错')
  expect(find('textarea'), 'the next one begins empty').toHaveProperty('value', '')
  // No kind is tapped this time: `submit` empties the text and the pictures but keeps the label,
  // so "选项" is still chosen.
  await type('textarea', '少一个选项')
  await tap('提交')
  expect(sent('talk/exam_rectify')[1]!.fields).toMatchObject({ content: '少一个选项', images: '' })
})

test('whoever reports an error in a question sees its knowledge point first, and can still go on', async () => {
  const { tap, find, top } = await openReport({ ...question, knowledge_point: '心肌梗死' })
  await tap('纠错')
  expect(find('心肌梗死')).toBeDefined()
  await tap('已解决')
  expect([find('textarea'), top().presses]).toEqual([undefined, 0])
  await tap('纠错')
  await tap('仍要纠错')
  expect(find('textarea')).toBeDefined()
  // `openForm` hides the knowledge point before it shows the form, so a single layer is left to
  // close.
  expect(top().presses, 'the form alone is open').toBe(1)
})

test('a second tap on a sound stops it; once a sound has ended, a tap plays it again', async () => {
  const heard: string[] = []
  // Keeps each sound that is created, so that the test can report a pause on it as a browser does.
  const sounds: { onpause: () => void }[] = []
  vi.stubGlobal(
    'Audio',
    class {
      onpause = () => {}
      constructor(public src: string) {
        sounds.push(this)
      }
      play = async () => heard.push(this.src)
      /**
       * Calls no `onpause`, so the button has to be released after the second tap even without
       * that event.
       */
      pause = () => heard.push('pause')
    },
  )
  const { tap, find, settle } = await openWith(() => {
    const media = useMedia()
    // Stem and analysis share one address on purpose: a tap on the other button must stop the
    // first sound and play again, not count as a second tap on the same one.
    const about = { iv_type: 2, img_video: '/a.mp3', file_type: 2, analyze_file: '/a.mp3' } as QuestionItem
    return () => [media.ofStem(about), media.ofAnalysis(about)].map(item => h(MediaButton, { media, item }))
  }, {})
  const isPressed = () => find('查看音频')!.getAttribute('aria-pressed')
  await tap('查看音频')
  expect(isPressed()).toBe('true')
  await tap('查看音频')
  expect([isPressed(), ...heard]).toEqual(['false', '/a.mp3', 'pause'])

  await tap('查看音频')
  // Browsers also fire `pause` when a sound reaches its end, so this stands for the end of the
  // sound.
  sounds.at(-1)!.onpause()
  await settle()
  // Empties the same array that the stub writes to, so that just the next taps are compared.
  heard.length = 0
  await tap('查看音频')
  await tap('音频解析')
  expect(heard).toEqual(['/a.mp3', 'pause', '/a.mp3'])
})

test('pictures and videos open over the page; a video plays at the chosen speed; a protected video is requested by its id', async () => {
  const { tap, find, sent, settle, top } = await openWith(() => {
    const media = useMedia()
    const item = media.ofAnalysis({ file_type: 3, analyze_file: '/a.mp4' } as QuestionItem)
    const picture = media.ofStem({ iv_type: 1, img_video: '/a.png' } as QuestionItem)
    const locked = media.ofStem({ iv_type: 4, img_video: '42' } as QuestionItem)
    return () => [
      h(MediaButton, { media, item }),
      h(MediaButton, { media, item: picture }),
      h(MediaButton, { media, item: locked }),
      h(MediaLayer, { media }),
    ]
  }, {})
  await tap('查看图片')
  expect(find('img[src="/a.png"]')).toBeDefined()
  pressBack()
  // Set before the tap, as the video starts on opening. The mock resolves without playing a file.
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue()
  await tap('视频解析')
  expect(play, 'it begins by itself').toHaveBeenCalledOnce()
  await tap('2x')
  expect(find('[src="/a.mp4"]')).toHaveProperty('playbackRate', 2)
  expect([find('.trouble'), find('[src="/a.mp4"]')!.style.display]).toEqual([undefined, ''])
  pressBack()
  await settle()
  await tap('视频解析')
  expect(top().presses, 'it opens again').toBe(1)
  await tap('查看视频')
  // For kind 4, `img_video` holds an id instead of an address, and this id is what the request
  // must carry.
  expect(sent('exam/video_auth')[0]!.fields).toEqual({ video_id: '42' })
})
