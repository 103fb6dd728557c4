// Editors write markup for pages of any width. On a phone all of it has to be seen, if need be by a swipe.

/** A length that follows nothing around it. */
const isFixed = (length: string) => /^[\d.]+[a-z]+$/.test(length)

/** px in a unit; a letter takes about 16 */
const units: Record<string, number> = { px: 1, pt: 4 / 3, em: 16, mm: 3.78, cm: 37.8, in: 96 }

/** 0: it follows what is around it. */
const pixels = (length: string) =>
  Number.parseFloat(length) * (units[length.replace(/^[-\d.]+/, '')] ?? 0) || 0

/** What is lower has no room for a line: it is a decoration. */
const lineHeight = 16

/** So many letters are a label, which has room on any screen. */
const labelLength = 6

const isBlank = (text: string) => !text.trim()

const isIn = (element: Element, selector: string) => !!element.parentElement?.closest(selector)

/** Of a table or picture, as written. */
const widthOf = (element: HTMLElement) => element.style.width || `${element.getAttribute('width')}px`

/** At most as wide as there is room between its margins. */
function limit(style: CSSStyleDeclaration) {
  const margins = [style.marginLeft, style.marginRight].filter(margin => /^\d/.test(margin))
  const room = `calc(${['100%', ...margins].join(' - ')})`
  style.maxWidth = /\d/.test(style.maxWidth) ? `min(${style.maxWidth}, ${room})` : room
}

/** What becomes narrower takes more lines, and the room for them. */
function fitBox(element: HTMLElement) {
  const { style, textContent, parentElement } = element
  // Pictures beside a text in Word would lie on it.
  if (style.position === 'absolute' && isFixed(style.marginLeft) && element.querySelector('img'))
    style.position = style.margin = ''
  if (style.width || style.display) {
    limit(style)
    style.boxSizing = 'border-box'
  }
  if (isFixed(style.minWidth)) style.minWidth = `min(${style.minWidth}, 100%)`
  if (isFixed(style.width)) {
    // In a row, circles stay round, and columns give way until each has its share.
    const share = 90 / Math.max(2, parentElement?.childElementCount ?? 0)
    style.minWidth ||= `min(${style.width}, ${share}%)`
    if (style.flexShrink === '0') style.flexShrink = '1'
  }
  if (style.gridTemplateColumns)
    style.gridTemplateColumns = style.gridTemplateColumns.replace(/[\d.]+px/g, 'minmax(0, $&)')
  // As wide as its words, which may take several lines now.
  if (style.flex === '0 0 0%') style.flex = 'initial'
  if (/auto|scroll/.test(style.overflowX + style.overflowY)) return
  if (!isBlank(textContent)) {
    if (style.maxHeight) style.maxHeight = 'none'
    if (style.webkitLineClamp) style.webkitLineClamp = 'none'
    if (isFixed(style.height) && Number.parseFloat(style.height) >= lineHeight) {
      style.minHeight = style.height
      // Unlike "auto", it isn't stretched beside a higher text.
      style.height = 'fit-content'
    }
  }
  if (style.whiteSpace === 'nowrap' && textContent.trim().length > labelLength) style.whiteSpace = 'normal'
  if (style.whiteSpace === 'pre') style.whiteSpace = 'pre-wrap'
}

/** px of a phone's column */
const column = 340

/** px that a text takes in one line */
function lineLength(element: HTMLElement) {
  const sized = element.style.fontSize ? element : element.querySelector<HTMLElement>('[style*="font-size"]')
  const letter = pixels(sized?.style.fontSize ?? '') || 16
  const text = element.textContent.trim()
  const half = text.match(/[ -~]/g)?.length ?? 0
  return letter * (text.length - half / 2)
}

/** Signatures of notices begin in the right half of a computer's page: here they end where the column does. */
function keepRight(element: HTMLElement) {
  const { style } = element
  if (!element.matches('p, div, section') || style.display || style.borderLeftWidth) return
  const start = pixels(style.textIndent) + pixels(style.marginLeft) + pixels(style.paddingLeft)
  const length = lineLength(element)
  // What fits stays where it was written, and so does a long text that has room for some letters a line.
  const isPlaced =
    length && length < column ? start < column / 2 || start + length < column : start < column - 64
  if (isPlaced) return
  style.textIndent = style.paddingLeft = '0'
  style.marginLeft = 'auto'
  // As wide as its words.
  style.display = 'table'
}

/** What `type` says of a list has no weight against the app's own styles. */
const numberings: Record<string, string> = {
  A: 'upper-alpha',
  a: 'lower-alpha',
  I: 'upper-roman',
  i: 'lower-roman',
}

/** Boxes that may reach over their edges: that brings them closer to what stands beside them. */
const overlapping = '[style*="flex"] > *, [style*="inline"], [style*="absolute"], [style*="left:50%"]'

/** Whether a box may reach so far over its edge: the boxes around it leave that much room. */
function hasRoom(element: HTMLElement, side: 'Left' | 'Right', length: number) {
  let room = 0
  for (let box = element.parentElement; box?.style; box = box.parentElement)
    for (const kind of ['margin', 'padding'] as const)
      room += Number.parseFloat(box.style[`${kind}${side}`]) || 0
  return length <= room
}

/** Word lets texts begin to the left of their column, and articles let boxes reach the edges of the screen. */
function keepInColumn(element: HTMLElement) {
  const { style } = element
  // Else its numbers are out of sight.
  if (
    element.matches('ul, ol') &&
    Number.parseFloat(style.paddingLeft) < 20 &&
    !/none|inside/.test(style.listStyleType + style.listStylePosition) &&
    !element.querySelector('li[style*="none"], li[style*="display"]')
  )
    style.paddingLeft = ''
  for (const side of ['Left', 'Right'] as const) {
    const margin = style[`margin${side}`]
    if (margin.startsWith('-') && !hasRoom(element, side, -Number.parseFloat(margin)))
      style[`margin${side}`] = '0'
  }
  keepInSight(element)
  const start = [style.textIndent, style.marginLeft, style.paddingLeft]
    .map(length => Number.parseFloat(length) || 0)
    .reduce((sum, length) => sum + length)
  if (start < 0) style.textIndent = '0'
}

/** Shifted to a side, the end of a line is out of sight. */
function keepInSight(element: HTMLElement) {
  const { style } = element
  const isOut = (shift: string) => {
    const length = Number.parseFloat(shift)
    return (
      !!length &&
      !isBlank(element.textContent) &&
      !hasRoom(element, length < 0 ? 'Left' : 'Right', Math.abs(length))
    )
  }
  if (isOut(/translate(?:X|3d)?\((-?[\d.]+px)/.exec(style.transform)?.[1] ?? '')) style.transform = 'none'
  if (style.position === 'relative' && style.left.endsWith('px') && isOut(style.left)) style.left = 'auto'
}

/** Keeps its shape, and is no higher than written. */
function fitPicture(picture: HTMLImageElement) {
  const { style } = picture
  if (!isIn(picture, '.swiped')) {
    limit(style)
    // Side by side, pictures share the room. A sign beside a text keeps its own.
    if (isBlank(picture.parentElement?.textContent ?? '')) style.minWidth ||= '0'
  }
  // The style's own lengths hold over the attributes.
  const height = style.height || `${/\d/.test(style.width) ? '' : picture.getAttribute('height')}px`
  // A dividing line is stretched, and becomes thinner as it becomes shorter.
  if (isFixed(height) && pixels(height) < lineHeight) {
    style.objectFit ||= 'fill'
    const width = widthOf(picture)
    if (isFixed(width)) {
      style.aspectRatio = `${pixels(width) / pixels(height)}`
      style.height = 'auto'
    }
  }
  if (style.objectFit) return
  style.maxHeight = height
  style.height = 'auto'
}

/** An indent is for words. Pictures without any are slices of one poster, and leave no gap. */
function placePicture(picture: Element) {
  const paragraph = picture.closest<HTMLElement>('p, div, section, figure, li, td')
  if (!paragraph) return
  const before = picture.ownerDocument.createRange()
  before.setStart(paragraph, 0)
  before.setEndBefore(picture)
  if (isBlank(before.toString())) paragraph.style.textIndent = '0'
  if (paragraph.matches('p') && isBlank(paragraph.textContent)) paragraph.classList.add('pictures')
}

/** Few articles have more pictures. */
const fetchedAtOnce = 10

/** Comes as one scrolls. Without room until then, all would be in sight. */
function fetchLater(picture: HTMLImageElement) {
  picture.loading = 'lazy'
  const beside = [picture.previousSibling, picture.nextSibling].map(node => node?.textContent ?? '')
  // Signs in a text need little.
  if (beside.every(isBlank)) picture.classList.add('awaited')
}

/** What is `swiped` keeps its width: tables, and boxes that were written to scroll sideways. */
export function fitMarkup(markup: ParentNode) {
  // The app has a measure of its own by that name.
  for (const element of markup.querySelectorAll('[style*="rem"]')) {
    const style = element.getAttribute('style')!
    element.setAttribute(
      'style',
      style.replace(/([\d.]+)rem\b/g, (_, length) => `${16 * length}px`),
    )
  }
  // Formulas have none in older web views.
  const styled = [...markup.querySelectorAll<HTMLElement>('[style]')].filter(({ style }) => style)
  for (const element of styled)
    element.classList.toggle('swiped', /auto|scroll/.test(element.style.overflowX))
  for (const table of markup.querySelectorAll('table')) {
    if (isIn(table, 'table')) continue
    const box = table.ownerDocument.createElement('figure')
    box.className = isBlank(table.textContent) ? 'swiped pictures' : 'swiped'
    // Safari takes it for the least.
    const width = widthOf(table)
    // Online sheets write 0 or 1, and mean the sum of their columns.
    if (isFixed(width)) table.style.width = Number.parseFloat(width) > 1 ? `min(${width}, 100%)` : 'auto'
    // Else, what is longer than its cell lies on the next one.
    table.style.tableLayout = 'auto'
    table.replaceWith(box)
    box.append(table)
  }
  // Asked once they are changed, each would be written out again.
  const overlaps = new Set(markup.querySelectorAll(overlapping))
  for (const element of styled) {
    if (!overlaps.has(element)) keepRight(element)
    if (!isIn(element, '.swiped')) fitBox(element)
    if (!overlaps.has(element)) keepInColumn(element)
    // Whole articles are, until a script of their own page shows them.
    if (element.style.visibility === 'hidden') element.style.visibility = element.style.opacity = ''
  }
  for (const list of markup.querySelectorAll<HTMLOListElement>('ol[type]'))
    list.style.listStyleType ||= numberings[list.type] ?? ''
  for (const [i, picture] of markup.querySelectorAll('img').entries()) {
    // Without an `alt`, the name of the file is read out.
    if (!picture.hasAttribute('alt')) picture.alt = ''
    // The hosts of articles show their pictures to nobody who comes from elsewhere.
    picture.referrerPolicy = 'no-referrer'
    fitPicture(picture)
    placePicture(picture)
    if (i >= fetchedAtOnce && !isIn(picture, '.swiped')) fetchLater(picture)
  }
}

/** Once there is a network. */
function askAgain(picture: HTMLImageElement) {
  const ask = () => {
    picture.src = picture.getAttribute('src')!
  }
  addEventListener('online', ask, { once: true })
}

let maps = 0

/** Once a picture is there, it has its own size, and the links in it go where it shows them. */
export function settlePicture({ type, target, currentTarget }: Event) {
  const picture = target as HTMLImageElement
  if (type === 'error' && !navigator.onLine) return askAgain(picture)
  picture.classList.remove('awaited')
  const written = [...(currentTarget as Element).querySelectorAll('map')].find(
    ({ name }) => `#${name}` === picture.useMap,
  )
  if (!written) return
  const map = written.cloneNode(true) as HTMLMapElement
  // Pages below this one may have one of the same name.
  map.name = `picture${++maps}`
  picture.useMap = `#${map.name}`
  const width = widthOf(picture)
  const scale = picture.width / (isFixed(width) ? Number.parseFloat(width) : picture.naturalWidth)
  for (const area of map.querySelectorAll('area'))
    area.coords = area.coords
      .split(',')
      .map(length => Number(length) * scale)
      .join()
  picture.after(map)
}
