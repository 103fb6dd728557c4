/** Lengths in design units, from the upper left corner of the board. */
interface Css {
  left?: number
  top?: number
  /** Of a text, in place of `top`. */
  baseline?: number
  /** A text longer than this ends in "…"; a picture keeps its shape and is cut off below, unless it is stretched. */
  width?: number
  height?: number
  /** The picture fills width and height, whatever its shape. */
  stretched?: boolean
  /** One for all corners, or each from the upper left one on, clockwise. */
  radius?: number | number[]
  border?: { width: number; color: string }
  background?: string
  shadow?: { top: number; blur: number; color: string }
  color?: string
  fontSize?: number
  fontWeight?: 'normal' | 'bold'
  opacity?: number
}

export type PosterView =
  | { type: 'view'; css: Css }
  /** `instead` stands there when there is no picture at `src`, or none that can be loaded. */
  | { type: 'image'; src: string; instead?: string; css: Css }
  | { type: 'text'; text: string; css: Css }

export interface PosterBoard {
  width: number
  height: number
  background: string
  views: PosterView[]
}

/** Drawn larger than it is shown, so that it stays sharp. */
const scale = 2

const font = '"PingFang SC", "HarmonyOS Sans SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif'

/** A picture that can't be loaded is left out. */
async function loadPicture(src: string, readable: boolean): Promise<HTMLImageElement | undefined> {
  if (!src) return undefined
  const picture = new Image()
  // Without it, the canvas could not be read once a picture of another host is on it.
  if (readable) picture.crossOrigin = 'anonymous'
  picture.src = src
  return picture.decode().then(
    () => picture,
    () => undefined,
  )
}

function fitText(canvas: CanvasRenderingContext2D, text: string, width: number): string {
  if (canvas.measureText(text).width <= width) return text
  const letters = [...text]
  while (letters.length && canvas.measureText(`${letters.join('')}…`).width > width) letters.pop()
  return `${letters.join('')}…`
}

function drawText(canvas: CanvasRenderingContext2D, text: string, css: Css) {
  const { left = 0, top = 0, baseline, width = Number.POSITIVE_INFINITY } = css
  canvas.font = `${css.fontWeight ?? 'normal'} ${css.fontSize ?? 28}px ${font}`
  canvas.fillStyle = css.color ?? '#000'
  canvas.textBaseline = baseline === undefined ? 'top' : 'alphabetic'
  canvas.fillText(fitText(canvas, text, width), left, baseline ?? top)
}

/** Older web views have no `roundRect`. */
function traceBox(
  canvas: CanvasRenderingContext2D,
  left: number,
  top: number,
  width: number,
  height: number,
  radius: number | number[],
) {
  const [right, bottom] = [left + width, top + height]
  const [topLeft = 0, topRight = topLeft, bottomRight = topLeft, bottomLeft = topRight] = [radius].flat()
  canvas.beginPath()
  canvas.moveTo(left + topLeft, top)
  canvas.arcTo(right, top, right, bottom, topRight)
  canvas.arcTo(right, bottom, left, bottom, bottomRight)
  canvas.arcTo(left, bottom, left, top, bottomLeft)
  canvas.arcTo(left, top, right, top, topLeft)
  canvas.closePath()
}

function drawBox(canvas: CanvasRenderingContext2D, css: Css, picture?: HTMLImageElement) {
  const { left = 0, top = 0, width = 0, radius = 0, background, shadow, border } = css
  const ownHeight = picture ? (width * picture.naturalHeight) / (picture.naturalWidth || 1) : 0
  traceBox(canvas, left, top, width, css.height ?? ownHeight, radius)
  if (background) {
    canvas.save()
    if (shadow) {
      canvas.shadowColor = shadow.color
      canvas.shadowBlur = shadow.blur * scale
      canvas.shadowOffsetY = shadow.top * scale
    }
    canvas.fillStyle = background
    canvas.fill()
    canvas.restore()
  }
  if (picture) {
    canvas.save()
    canvas.clip()
    canvas.drawImage(picture, left, top, width, css.stretched ? css.height! : ownHeight)
    canvas.restore()
  }
  if (border) {
    canvas.lineWidth = border.width
    canvas.strokeStyle = border.color
    canvas.stroke()
  }
}

/**
 * Paints a board on a sheet, one view over the other; false: a picture is missing. Without `readable`, pictures stand
 * there too whose hosts let nobody read them: then the sheet can only be looked at.
 */
export async function paintBoard(
  sheet: HTMLCanvasElement,
  { width, height, background, views }: PosterBoard,
  { readable = true } = {},
): Promise<boolean> {
  const pictures = await Promise.all(
    views.map(async view => {
      if (view.type !== 'image') return undefined
      return (await loadPicture(view.src, readable)) ?? loadPicture(view.instead ?? '', readable)
    }),
  )
  sheet.width = width * scale
  sheet.height = height * scale
  const canvas = sheet.getContext('2d')!
  canvas.scale(scale, scale)
  canvas.fillStyle = background
  canvas.fillRect(0, 0, width, height)
  views.forEach((view, i) => {
    canvas.globalAlpha = view.css.opacity ?? 1
    if (view.type === 'text') drawText(canvas, view.text, view.css)
    else if (view.type === 'view' || pictures[i]) drawBox(canvas, view.css, pictures[i])
  })
  return views.every(({ type }, i) => type !== 'image' || pictures[i])
}

/** The address of the picture that a sheet holds. */
export const pictureOf = (sheet: HTMLCanvasElement) => sheet.toDataURL('image/jpeg', 0.92)

/** The address of the picture that a board makes. */
export async function drawPoster(board: PosterBoard): Promise<string> {
  const sheet = document.createElement('canvas')
  await paintBoard(sheet, board)
  return pictureOf(sheet)
}
