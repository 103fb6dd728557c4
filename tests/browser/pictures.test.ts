/*
 * Feeds large generated pictures to the file inputs of the app and measures what comes back. The
 * pictures are drawn on a canvas inside the page under test, so a page has to be open before one
 * is made, and then go to the input as a buffer. The avatar is checked for its size and for which
 * way is up, the other uploads for their size alone. Both checks decode the uploaded picture anew
 * rather than trust the size at which the app shows it.
 */
import { expect, test } from 'vitest'
import { open, page, shown } from './phone'

/**
 * A photo of 12 megapixels, stored sideways with a note to turn it, as phones do. Upright, its top is red and its
 * bottom blue.
 */
async function takePhoto() {
  const address = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 4032, height: 3024 })
    const pen = canvas.getContext('2d')!
    pen.fillStyle = 'red'
    pen.fillRect(0, 0, 2016, 3024)
    pen.fillStyle = 'blue'
    pen.fillRect(2016, 0, 2016, 3024)
    // Text all over the photo makes the file so large that the app has to shrink it before sending it.
    pen.fillStyle = 'rgb(255 255 255 / 30%)'
    pen.font = '40px sans-serif'
    for (let y = 0; y < 3024; y += 160) pen.fillText('0123456789 abcdefghijklmnopqrstuvwxyz '.repeat(5), 0, y)
    return canvas.toDataURL('image/jpeg', 0.9)
  })
  const plain = Buffer.from(address.split(',')[1]!, 'base64')
  const turned = 'ffe100224578696600004d4d002a00000008000101120003000000010006000000000000'
  // A JPEG file starts with a marker of two bytes, and the note goes right behind it. The pixels
  // stay as drawn, with red on the left, so only a reader that heeds the note sees red on top.
  return Buffer.concat([plain.subarray(0, 2), Buffer.from(turned, 'hex'), plain.subarray(2)])
}

test('a photo becomes the avatar, upright', async () => {
  await open('/pages/me/profile')
  const buffer = await takePhoto()
  await page.getByText('小林同学').tap()
  const choose = (name: string, mimeType: string, buffer: Buffer) =>
    page.locator('.frame:visible input[type=file]').setInputFiles({ name, mimeType, buffer })
  // Plain text under the name of a JPEG can't be decoded. The same input has to report this and
  // still take the next file.
  await choose('a.jpg', 'image/jpeg', Buffer.from('no picture'))
  await page.getByText('图片读取失败').waitFor()
  await choose('b.jpg', 'image/jpeg', buffer)
  await page.locator('.vue-advanced-cropper__image').waitFor()
  await page.getByText('确定').tap()
  await expect.poll(shown).toBe('#/pages/me/edit_user_info')
  await page.locator('.frame:visible button:has-text("提交")').tap()
  await expect.poll(shown).toBe('#/pages/me/me')

  const avatar = page.locator('.frame:visible .avatar img')
  // The page can be on screen before its new picture is, so the address is polled before anything
  // is measured.
  await expect.poll(() => avatar.getAttribute('src')).toContain('/files/uploaded/')
  const [size, top, bottom] = await avatar.evaluate(async (shownPicture: HTMLImageElement) => {
    const picture = new Image()
    picture.src = shownPicture.src
    await picture.decode()
    const canvas = Object.assign(document.createElement('canvas'), { width: 1, height: 2 })
    const pen = canvas.getContext('2d')!
    pen.drawImage(picture, 0, 0, 1, 2)
    // One pixel for each half gives eight bytes: index 0 is the red of the upper pixel, index 6
    // the blue of the lower one.
    const [r, , , , , , b] = pen.getImageData(0, 0, 1, 2).data
    return [[picture.width, picture.height], r, b] as const
  })
  expect(size).toEqual([590, 826])
  expect(top).toBeGreaterThan(200)
  expect(bottom).toBeGreaterThan(200)
})

/** A long screenshot of a chat, many screens high. */
async function takeScreenshot() {
  const address = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1080, height: 12_000 })
    const pen = canvas.getContext('2d')!
    // JPEG knows no transparency, so the canvas left unpainted turns black behind this white text.
    pen.fillStyle = '#fff'
    pen.font = '40px sans-serif'
    for (let y = 0; y < 12_000; y += 200) pen.fillText(`${y} 0123456789 abcdefghijklmnopqrstuvwxyz`, 0, y)
    return canvas.toDataURL('image/jpeg', 0.8)
  })
  return Buffer.from(address.split(',')[1]!, 'base64')
}

test('pictures are made smaller before they are sent, but long screenshots stay wide enough to be read', async () => {
  await open('/pages/setting/opinion')
  await page.locator('.types button').first().tap()
  const sizes: number[][] = []
  for (const buffer of [await takePhoto(), await takeScreenshot()]) {
    // Listening begins before the file is set. Otherwise a quick answer could be missed.
    const [answer] = await Promise.all([
      page.waitForResponse(/base\/upload/),
      page
        .locator('.frame:visible input[type=file]')
        .setInputFiles({ name: 'a.jpg', mimeType: 'image/jpeg', buffer }),
    ])
    const { data } = await answer.json()
    sizes.push(
      await page.evaluate(async src => {
        const picture = Object.assign(new Image(), { src })
        await picture.decode()
        return [picture.width, picture.height]
      }, data.url as string),
    )
  }
  // Upright, the photo is 3024 by 4032, and at a width of 1200 its height becomes 1600. The
  // screenshot of 1080 by 12000 shrinks only to about 79 %. At a height of 1600 it would be just
  // 144 wide.
  expect(sizes).toEqual([
    [1200, 1600],
    [849, 9428],
  ])
})
