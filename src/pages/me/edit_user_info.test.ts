import { expect, test, vi } from 'vitest'
import { emptyPages, openPage } from '../../../tests/openPage'

// Vitest moves this call above the imports. `cropped` is declared further down, which works
// because `getResult` reads it only when the user confirms.
vi.mock('vue-advanced-cropper', () => ({
  Cropper: {
    inheritAttrs: false,
    props: ['src', 'defaultSize'],
    render({ src, defaultSize }: { src: string; defaultSize: (picture: object) => { height: number } }) {
      return `${src} ${defaultSize({ imageSize: { width: 590, height: 590 } }).height}px`
    },
    methods: {
      getResult(this: { src: string }) {
        return { canvas: { toDataURL: () => cropped + this.src } }
      },
    },
  },
}))

const cropped = `data:image/jpeg;base64,${'A'.repeat(100)}`
/**
 * At 126 characters it is longer than the 123 of `cropped`, so length alone can't tell an address
 * from picture data.
 */
const longAddress = `https://files.example/${'a'.repeat(100)}.jpg`

test.each([
  ['a short address', '/a.png', ''],
  ['a long address', longAddress, ''],
  ['a cropped picture', cropped, cropped],
])('only a newly cropped picture is sent as the avatar: %s', async (_, avatar_img, base64) => {
  const page = await openPage('/pages/me/edit_user_info', {
    storage: { avatar_img },
    answers: { 'center/edit': { info: { avatar: '/old.png', nickname: '小林' } } },
  })
  expect(page.find('.row img')?.getAttribute('src')).toBe(avatar_img)
  await page.tap('提交')
  expect(page.sent('center/edit').at(-1)!.fields).toEqual({ nickname: '小林', base64 })
})

test('a profile that loads late or can’t be saved keeps the user’s changes; once saved, the me tab opens', async () => {
  // Fakes just these two functions, so the rest of the clock goes on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  let arrive = () => {}
  const answers: Record<string, unknown> = {
    'center/edit': () =>
      new Promise(resolve => {
        // Keeps the answer back until the test calls `arrive`, by which time the user has already
        // typed a name.
        arrive = () => resolve({ info: { avatar: '/old.png', nickname: '旧名' } })
      }),
  }
  const page = await openPage('/pages/me/edit_user_info', {
    answers,
    pages: { ...emptyPages, './pages/me/edit_user_info.vue': () => import('./edit_user_info.vue') },
  })
  await page.tap('提交')
  expect(page.toast()).toBe('请上传头像')
  await page.pick()
  expect(page.stack().at(-1)).toMatch(/^\/pages\/me\/upload\?src=blob:/)

  // The cropping page is an empty one here, so the test stores the result itself before it goes
  // back.
  page.storage.set('avatar_img', cropped)
  history.back()
  await vi.advanceTimersByTimeAsync(100)
  await page.settle()
  await page.tap('提交')
  expect(page.toast()).toBe('请输入昵称')
  await page.type('input[type=text]', '新名')
  arrive()
  await page.settle()

  answers['center/edit'] = 'offline'
  await page.tap('提交')
  answers['center/edit'] = { info: { avatar: '/new.png', nickname: '新名(审核)' } }
  // Clicked without waiting, so the tap below comes during the save and must not send a second
  // one.
  page.find('提交')!.click()
  await page.tap('提交')
  const sent = page.sent('center/edit').filter(({ method }) => method === 'POST')
  // Two saves: the one that failed offline and the one that succeeded. Both carry 新名, not the 旧名
  // that arrived late.
  expect(sent.map(({ fields }) => fields)).toEqual(Array(2).fill({ nickname: '新名', base64: cropped }))

  // The name and avatar come from the server's answer, while the token of the stored user is kept.
  expect(page.storage.get('user')).toMatchObject({
    token: 'sample-user',
    avatar: '/new.png',
    nickname: '新名(审核)',
  })
  expect(page.storage.get('avatar_img')).toBe('')
  await vi.advanceTimersByTimeAsync(1500)
  expect(page.stack()).toEqual(['/pages/me/me'])
})

test('the picture that was chosen last is cropped and sent', async () => {
  HTMLImageElement.prototype.decode = async () => {}
  vi.spyOn(URL, 'createObjectURL').mockImplementation(file => `blob:${(file as File).name}`)
  const page = await openPage('/pages/me/edit_user_info', {
    answers: { 'center/edit': { info: { avatar: '/old.png', nickname: '小林' } } },
  })
  await page.pick()
  await vi.waitFor(() => expect(page.text()).toContain('blob:'))
  // Skips the first file input, which belongs to the form underneath, and takes that of the
  // cropping page.
  const [, again] = page.root.querySelectorAll('input[type=file]')
  Object.defineProperty(again, 'files', { value: [new File(['x'], 'again.png')] })
  again!.dispatchEvent(new Event('change'))
  await vi.waitFor(() => expect(page.text()).toContain('blob:again.png 590px'))
  await page.tap('确定')
  await vi.waitFor(() => expect(page.stack()).toEqual(['/pages/me/edit_user_info']))
  await page.tap('提交')
  expect(page.sent('center/edit').at(-1)!.fields).toEqual({
    nickname: '小林',
    base64: `${cropped}blob:again.png`,
  })
})
