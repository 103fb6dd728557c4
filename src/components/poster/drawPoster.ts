/**
 * How a part of a poster looks. Lengths are in the same unit as the poster's `width`. `left` and `top` are measured
 * from the poster's upper left corner.
 */
interface Css {
  left?: number
  top?: number
  /** The baseline of a text, given in place of `top`. */
  baseline?: number
  /** A wider text is cut and ends in "…". A picture is scaled to this width, and cut off below if it is too high. */
  width?: number
  height?: number
  /** Stretches the picture to `width` and `height`, even if this distorts it. */
  stretched?: boolean
  /** One radius for all corners, or one for each, clockwise from the upper left. */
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
  /** `instead` is the picture to draw if `src` is empty or can't be loaded. */
  | { type: 'image'; src: string; instead?: string; css: Css }
  | { type: 'text'; text: string; css: Css }

export interface PosterBoard {
  width: number
  height: number
  background: string
  views: PosterView[]
}

/** Posters are drawn this many times larger than their `width` and `height`, so that they stay sharp. */
const scale = 2

const font = '"PingFang SC", "HarmonyOS Sans SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif'

/** Gives `undefined` if the picture can't be loaded. */
async function loadPicture(src: string, readable: boolean): Promise<HTMLImageElement | undefined> {
  if (!src) return undefined
  const picture = new Image()
  // Without this, the browser doesn't let us export a canvas that holds a picture from another host.
  if (readable) picture.crossOrigin = 'anonymous'
  picture.src = src
  return picture.decode().then(
    () => picture,
    () => undefined,
  )
}

function fitText(pen: CanvasRenderingContext2D, text: string, width: number): string {
  if (pen.measureText(text).width <= width) return text
  const letters = [...text]
  while (letters.length && pen.measureText(`${letters.join('')}…`).width > width) letters.pop()
  return `${letters.join('')}…`
}

function drawText(pen: CanvasRenderingContext2D, text: string, css: Css) {
  const { left = 0, top = 0, baseline, width = Number.POSITIVE_INFINITY } = css
  pen.font = `${css.fontWeight ?? 'normal'} ${css.fontSize ?? 28}px ${font}`
  pen.fillStyle = css.color ?? '#000'
  pen.textBaseline = baseline === undefined ? 'top' : 'alphabetic'
  pen.fillText(fitText(pen, text, width), left, baseline ?? top)
}

/** Traces a box with round corners. Older web views have no `roundRect` for this. */
function traceBox(
  pen: CanvasRenderingContext2D,
  left: number,
  top: number,
  width: number,
  height: number,
  radius: number | number[],
) {
  const [right, bottom] = [left + width, top + height]
  const [topLeft = 0, topRight = topLeft, bottomRight = topLeft, bottomLeft = topRight] = [radius].flat()
  pen.beginPath()
  pen.moveTo(left + topLeft, top)
  pen.arcTo(right, top, right, bottom, topRight)
  pen.arcTo(right, bottom, left, bottom, bottomRight)
  pen.arcTo(left, bottom, left, top, bottomLeft)
  pen.arcTo(left, top, right, top, topLeft)
  pen.closePath()
}

function drawBox(pen: CanvasRenderingContext2D, css: Css, picture?: HTMLImageElement) {
  const { left = 0, top = 0, width = 0, radius = 0, background, shadow, border } = css
  const ownHeight = picture ? (width * picture.naturalHeight) / (picture.naturalWidth || 1) : 0
  traceBox(pen, left, top, width, css.height ?? ownHeight, radius)
  if (background) {
    pen.save()
    if (shadow) {
      pen.shadowColor = shadow.color
      pen.shadowBlur = shadow.blur * scale
      pen.shadowOffsetY = shadow.top * scale
    }
    pen.fillStyle = background
    pen.fill()
    pen.restore()
  }
  if (picture) {
    pen.save()
    pen.clip()
    pen.drawImage(picture, left, top, width, css.stretched ? css.height! : ownHeight)
    pen.restore()
  }
  if (border) {
    pen.lineWidth = border.width
    pen.strokeStyle = border.color
    pen.stroke()
  }
}

/**
 * Paints a poster on a canvas, each of its `views` over the ones before. Returns false if a picture is missing. With
 * `readable: false`, it also paints pictures whose hosts don't let other sites read them, but then the canvas can't be
 * exported.
 */
export async function paintBoard(
  canvas: HTMLCanvasElement,
  { width, height, background, views }: PosterBoard,
  { readable = true } = {},
): Promise<boolean> {
  const pictures = await Promise.all(
    views.map(async view => {
      if (view.type !== 'image') return undefined
      return (await loadPicture(view.src, readable)) ?? loadPicture(view.instead ?? '', readable)
    }),
  )
  canvas.width = width * scale
  canvas.height = height * scale
  const pen = canvas.getContext('2d')!
  pen.scale(scale, scale)
  pen.fillStyle = background
  pen.fillRect(0, 0, width, height)
  views.forEach((view, i) => {
    pen.globalAlpha = view.css.opacity ?? 1
    if (view.type === 'text') drawText(pen, view.text, view.css)
    else if (view.type === 'view' || pictures[i]) drawBox(pen, view.css, pictures[i])
  })
  return views.every(({ type }, i) => type !== 'image' || pictures[i])
}

/** The content of a canvas as a `data:` address. */
export const pictureOf = (canvas: HTMLCanvasElement) => canvas.toDataURL('image/jpeg', 0.92)

/** Draws a poster and returns it as a picture with a `data:` address. */
export async function drawPoster(board: PosterBoard): Promise<string> {
  const canvas = document.createElement('canvas')
  await paintBoard(canvas, board)
  return pictureOf(canvas)
}
