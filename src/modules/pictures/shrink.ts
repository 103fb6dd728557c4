/**
 * The most pixels that a picture's shorter side may have. The longer side is limited only by `mostPixels` for the whole
 * picture, so that long screenshots stay readable.
 */
const shorterSide = 1200
const mostPixels = 8_000_000
const smallEnough = 400_000

/** Shrinks a photo to the size that a screen needs. Resolves to `undefined` if the file isn't a picture. */
export async function shrink(file: Blob): Promise<Blob | undefined> {
  const photo = new Image()
  photo.src = URL.createObjectURL(file)
  try {
    await photo.decode()
    if (file.size <= smallEnough || file.type === 'image/gif') return file
    const { width, height } = photo
    const scale = Math.min(1, shorterSide / Math.min(width, height), Math.sqrt(mostPixels / (width * height)))
    const canvas = document.createElement('canvas')
    canvas.width = Math.round(width * scale)
    canvas.height = Math.round(height * scale)
    const pen = canvas.getContext('2d')!
    pen.fillStyle = '#fff'
    pen.fillRect(0, 0, canvas.width, canvas.height)
    pen.drawImage(photo, 0, 0, canvas.width, canvas.height)
    const small = await new Promise<Blob | null>(resolve => canvas.toBlob(resolve, 'image/jpeg', 0.85))
    return small && small.size < file.size ? small : file
  } catch {
    return undefined
  } finally {
    URL.revokeObjectURL(photo.src)
  }
}
