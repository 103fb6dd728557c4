/*
 * Follows a picture from being chosen to being sent. The first two tests open whole pages, act as
 * the user and look at the requests that went out. The last one calls `shrink` directly, with
 * image decoding and the canvas replaced, so only its arithmetic is tested.
 */
import { expect, test, vi } from 'vitest'
import { openPage } from '../../../tests/openPage'
import { shrink } from './shrink'

test('a form takes four pictures at most, and sends those that were not deleted', async () => {
  let uploads = 0
  const page = await openPage('/pages/setting/opinion', {
    answers: {
      'center/feedback': { lists: [{ type: 5, title: '功能建议' }] },
      'base/upload': () => ({ url: `/p${++uploads}` }),
    },
  })
  await page.tap('功能建议')
  for (let i = 0; i < 4; i++) await page.pick()
  expect(page.find('[aria-label=添加图片]'), 'four are all').toBeUndefined()
  expect([page.root.querySelectorAll('.tile [src^=blob]').length, page.loading()]).toEqual([4, undefined])
  await page.tap('.tile:nth-child(2) button')
  expect(page.find('[aria-label=添加图片]')).toBeDefined()
  await page.type('textarea', '夜间模式')
  await page.tap('提交老师')
  // Uploads are numbered in the order of picking, so deleting the second tile leaves out `/p2`.
  expect(page.sent('center/feedback').at(-1)!.fields.images).toBe('/p1,/p3,/p4')
  expect(page.root.querySelectorAll('.tile [src^=blob]'), 'they are not sent again').toHaveLength(0)
  expect(page.sent('base/upload')[0]).toMatchObject({
    headers: { authorization: 'sample-user' },
    fields: { file: expect.any(File) },
  })
})

test('a form that is sent to the second server also uploads its pictures to the second server', async () => {
  const page = await openPage('/pages/tabbar/member/feedback')
  await page.pick()
  expect(page.sent('upload')[0]!.path).toMatch(/^second\//)
})

// The photo is scaled by 1200 / 3024, which gives 1600 × 1200. The screenshot keeps its size: its
// shorter side is under 1200 and its 7,776,000 pixels are under the limit of 8,000,000.
test.each([
  ['a photo', 4032, 3024, 1600, 1200],
  ['a long screenshot', 1080, 7200, 1080, 7200],
])('%s of %i × %i stays readable: it is sent as %i × %i', async (_, width, height, ...size) => {
  const photo = HTMLImageElement.prototype
  vi.spyOn(photo, 'decode').mockResolvedValue()
  vi.spyOn(photo, 'width', 'get').mockReturnValue(width)
  vi.spyOn(photo, 'height', 'get').mockReturnValue(height)
  const pen = { fillRect() {}, drawImage() {} } as unknown as CanvasRenderingContext2D
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(pen as never)
  // Writes the canvas size into the blob as text, for the final check to read.
  vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation(function (
    this: HTMLCanvasElement,
    done,
  ) {
    done(new Blob([`${this.width} ${this.height}`]))
  })
  // Must exceed 400,000 bytes, or `shrink` returns the file before scaling.
  const sent = await shrink(new Blob([new Uint8Array(500_000)]))
  expect(await sent?.text()).toBe(size.join(' '))
})
