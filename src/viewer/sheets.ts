import {
  getDocument,
  type PDFDocumentProxy,
  PDFWorker,
  RenderingCancelledException,
  type RenderTask,
} from 'pdfjs-dist/legacy/build/pdf.mjs'
import { enlargeByTouch } from './enlarge'
import { endLoading, sayFailed } from './failure'
import { keepPlace, nameOf, placeIn } from './places'
import { Resources } from './resources'

interface Sheet {
  number: number
  box: HTMLElement
  /** How wide `box` was when the sheet was last drawn. If its width has changed since, the sheet is drawn again. */
  width?: number
  drawing?: RenderTask
}

/** The most pixels that phones allow in a canvas. */
const maxPixels = 12_000_000

const scroller = document.getElementById('scroller')!
const column = document.getElementById('sheets')!

const sheets: Sheet[] = []
/** The pages of the document that are on screen or close to it. Only these are drawn, as pictures take much memory. */
const near = new Set<Sheet>()
let pdf: PDFDocumentProxy
/** The place in the document at the top of the screen: 12.5 is the middle of page 12. */
let place = 1

/**
 * Shows a PDF document. There is an empty sheet for each page at once, so that the user can scroll anywhere. Until a
 * sheet is drawn, it has the height of page 1.
 */
export async function show(url: string, worker: Worker) {
  const source = { url, worker: PDFWorker.create({ port: worker }), BinaryDataFactory: Resources }
  pdf = await getDocument(source).promise
  const ratio = ratioOf(await pdf.getPage(1))
  for (let number = 1; number <= pdf.numPages; number++) {
    const box = document.createElement('div')
    box.className = 'sheet'
    box.setAttribute('role', 'img')
    box.setAttribute('aria-label', `第${number}页`)
    box.style.paddingBottom = `${100 * ratio}%`
    column.append(box)
    sheets.push({ number, box })
    watcher.observe(box)
  }
  const name = nameOf(pdf, url)
  place = placeIn(name)
  goToPlace()
  const keep = () => keepPlace(name, place)
  addEventListener('pagehide', keep)
  // Stores how far the user has read, so that the document opens there next time. Phones may end a hidden app without a
  // `pagehide` event, so this also happens when the app gets hidden.
  document.addEventListener('visibilitychange', keep)
}

type PdfPage = Awaited<ReturnType<PDFDocumentProxy['getPage']>>

function ratioOf(page: PdfPage) {
  const { width, height } = page.getViewport({ scale: 1 })
  return height / width
}

const watcher = new IntersectionObserver(
  entries => {
    for (const { target, isIntersecting } of entries) {
      const sheet = sheets.find(({ box }) => box === target)!
      if (isIntersecting) near.add(sheet)
      else clear(sheet)
    }
    drawNear()
  },
  { root: scroller, rootMargin: '100% 0px' },
)

function clear(sheet: Sheet) {
  near.delete(sheet)
  sheet.drawing?.cancel()
  sheet.width = undefined
  fill(sheet.box)
}

/** Replaces what a sheet shows. */
function fill(box: HTMLElement, ...content: HTMLElement[]) {
  box.querySelectorAll('canvas').forEach(release)
  box.replaceChildren(...content)
}

/** Frees the memory of a canvas that isn't needed any more. On iPhones, it would otherwise stay in use for a while. */
function release(canvas: HTMLCanvasElement) {
  canvas.width = 0
}

let isDrawing = false

/** Draws the PDF pages that are on screen or next to it, one by one, from the middle of the screen outwards. */
async function drawNear() {
  if (isDrawing) return
  isDrawing = true
  for (let sheet = nextToDraw(); sheet; sheet = nextToDraw()) await draw(sheet)
  isDrawing = false
}

function nextToDraw(): Sheet | undefined {
  if (isEnlarging() || isHidden()) return undefined
  const middle = scroller.scrollTop + scroller.clientHeight / 2
  const distance = ({ box }: Sheet) => Math.abs(box.offsetTop + box.offsetHeight / 2 - middle)
  return [...near]
    .filter(({ box, width }) => width !== box.clientWidth)
    .sort((a, b) => distance(a) - distance(b))[0]
}

async function draw(sheet: Sheet) {
  const { box, number } = sheet
  sheet.width = box.clientWidth
  const canvas = document.createElement('canvas')
  try {
    const page = await pdf.getPage(number)
    setRatio(box, ratioOf(page))
    const { width, height } = page.getViewport({ scale: 1 })
    const sharpScale = (box.clientWidth * devicePixelRatio) / width
    const viewport = page.getViewport({
      scale: Math.min(sharpScale, Math.sqrt(maxPixels / (width * height))),
    })
    canvas.width = viewport.width
    canvas.height = viewport.height
    sheet.drawing = page.render({ canvas, viewport })
    await sheet.drawing.promise
    if (near.has(sheet)) fill(box, canvas)
    page.cleanup()
  } catch (error) {
    if (!(error instanceof RenderingCancelledException) && near.has(sheet)) sayFailed(box)
  }
  if (!canvas.isConnected) release(canvas)
  endLoading()
}

/**
 * Gives the sheet of a PDF page its true height. If this moves the text that the user is reading, the document scrolls
 * by the same distance, so that the text stays where it was on the screen.
 */
function setRatio(box: HTMLElement, ratio: number) {
  const before = box.offsetHeight
  const read = Math.min(Math.max((scroller.scrollTop - box.offsetTop) / before, 0), 1)
  box.style.paddingBottom = `${100 * ratio}%`
  const growth = read * (box.offsetHeight - before)
  // Setting `scrollTop` stops the scrolling after a swipe, even if the value stays the same. So it is set only if
  // needed.
  if (growth) scroller.scrollTop += growth
}

const isEnlarging = enlargeByTouch(scroller, column, drawNear)

/** Whether another page of the app covers the viewer, which then has no width. */
const isHidden = () => !scroller.clientWidth

/** Scrolls to `place`, where the user was reading. Does nothing if a new version of the document lacks that page. */
function goToPlace() {
  const box = sheets[Math.floor(place) - 1]?.box
  if (box) scroller.scrollTop = box.offsetTop + (place % 1) * box.offsetHeight
}

/** The first page of the document that ends below the scroll position `top`, found by binary search. */
function sheetAt(top: number): Sheet | undefined {
  let from = 0
  let to = sheets.length
  while (from < to) {
    const middle = Math.floor((from + to) / 2)
    const { offsetTop, offsetHeight } = sheets[middle]!.box
    if (offsetTop + offsetHeight > top) to = middle
    else from = middle + 1
  }
  return sheets[from]
}

scroller.addEventListener('scroll', () => {
  const { scrollTop } = scroller
  const sheet = sheetAt(scrollTop)
  // `place` is how far the user has read. While another page of the app covers this document, `sheet` is undefined, and
  // `place` stays as it is.
  if (sheet) place = sheet.number + Math.max(0, (scrollTop - sheet.box.offsetTop) / sheet.box.offsetHeight)
})
addEventListener('resize', () => {
  if (isHidden()) return
  goToPlace()
  drawNear()
})
