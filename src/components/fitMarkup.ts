// Articles and notices are written for pages of any width. This file changes their markup, so that users can see all of
// it on a phone, if need be by swiping sideways.

/** Whether a length is fixed, like "300px", and doesn't depend on the elements around. */
const isFixed = (length: string) => /^[\d.]+[a-z]+$/.test(length)

/** The length of each unit in px. For `em`, this is the usual size of a letter. */
const units: Record<string, number> = { px: 1, pt: 4 / 3, em: 16, mm: 3.78, cm: 37.8, in: 96 }

/** Converts a CSS length to px. Returns 0 for a length that depends on the elements around, like "50%". */
const pixels = (length: string) =>
  Number.parseFloat(length) * (units[length.replace(/^[-\d.]+/, '')] ?? 0) || 0

/** An element whose height is less than this, in px, has no room for a line of text: it is a decoration. */
const lineHeight = 16

/** A text of at most this many letters is a label. It fits on any screen, so it may stay in one line. */
const labelLength = 6

const isBlank = (text: string) => !text.trim()

const isIn = (element: Element, selector: string) => !!element.parentElement?.closest(selector)

/** The width of a table or picture as the markup gives it. */
const widthOf = (element: HTMLElement) => element.style.width || `${element.getAttribute('width')}px`

/** Limits the width to the room between the element's margins. */
function limit(style: CSSStyleDeclaration) {
  const margins = [style.marginLeft, style.marginRight].filter(margin => /^\d/.test(margin))
  const room = `calc(${['100%', ...margins].join(' - ')})`
  style.maxWidth = /\d/.test(style.maxWidth) ? `min(${style.maxWidth}, ${room})` : room
}

/** Lets a box become narrower. Its text then takes more lines, so the box must also be able to become taller. */
function fitBox(element: HTMLElement) {
  const { style, textContent, parentElement } = element
  // Documents from Word hold pictures at fixed positions beside a text. On a phone, these would cover the text.
  if (style.position === 'absolute' && isFixed(style.marginLeft) && element.querySelector('img'))
    style.position = style.margin = ''
  if (style.width || style.display) {
    limit(style)
    style.boxSizing = 'border-box'
  }
  if (isFixed(style.minWidth)) style.minWidth = `min(${style.minWidth}, 100%)`
  if (isFixed(style.width)) {
    // Boxes side by side may shrink to an equal share of the line. Narrower ones, like small circles, keep their width.
    const share = 90 / Math.max(2, parentElement?.childElementCount ?? 0)
    style.minWidth ||= `min(${style.width}, ${share}%)`
    if (style.flexShrink === '0') style.flexShrink = '1'
  }
  if (style.gridTemplateColumns)
    style.gridTemplateColumns = style.gridTemplateColumns.replace(/[\d.]+px/g, 'minmax(0, $&)')
  // This value would make the box as narrow as possible. `initial` lets it be as wide as its text, if there is room.
  if (style.flex === '0 0 0%') style.flex = 'initial'
  if (/auto|scroll/.test(style.overflowX + style.overflowY)) return
  if (!isBlank(textContent)) {
    if (style.maxHeight) style.maxHeight = 'none'
    if (style.webkitLineClamp) style.webkitLineClamp = 'none'
    if (isFixed(style.height) && Number.parseFloat(style.height) >= lineHeight) {
      style.minHeight = style.height
      // With "auto", a box in a row would be stretched to the height of a longer text beside it.
      style.height = 'fit-content'
    }
  }
  if (style.whiteSpace === 'nowrap' && textContent.trim().length > labelLength) style.whiteSpace = 'normal'
  if (style.whiteSpace === 'pre') style.whiteSpace = 'pre-wrap'
}

/** Width of the text column on a phone, in px. */
const column = 340

/** Width of an element's text in px, if it stood in one line. */
function lineLength(element: HTMLElement) {
  const sized = element.style.fontSize ? element : element.querySelector<HTMLElement>('[style*="font-size"]')
  const letter = pixels(sized?.style.fontSize ?? '') || 16
  const text = element.textContent.trim()
  const half = text.match(/[ -~]/g)?.length ?? 0
  return letter * (text.length - half / 2)
}

/**
 * Moves the signature of a notice to the right edge. It was placed by an indent for a computer's wide page, which would
 * push it off a phone's screen.
 */
function keepRight(element: HTMLElement) {
  const { style } = element
  if (!element.matches('p, div, section') || style.display || style.borderLeftWidth) return
  const start = pixels(style.textIndent) + pixels(style.marginLeft) + pixels(style.paddingLeft)
  const length = lineLength(element)
  // A text that fits into one line keeps its indent if it begins in the left half of the screen or ends before the
  // right edge. A longer text keeps it if the indent leaves room for some letters in each line.
  const isPlaced =
    length && length < column ? start < column / 2 || start + length < column : start < column - 64
  if (isPlaced) return
  style.textIndent = style.paddingLeft = '0'
  style.marginLeft = 'auto'
  // As a table, the box is only as wide as its text, so that the margin can push it to the right.
  style.display = 'table'
}

/** The list style for each value of the `type` attribute. The app's own styles would override the attribute itself. */
const numberings: Record<string, string> = {
  A: 'upper-alpha',
  a: 'lower-alpha',
  I: 'upper-roman',
  i: 'lower-roman',
}

/** Boxes that keep a negative margin, as it only moves them closer to their neighbours, not out of sight. */
const overlapping = '[style*="flex"] > *, [style*="inline"], [style*="absolute"], [style*="left:50%"]'

/**
 * Whether the boxes around an element leave it enough room on one side: it can then jut out there by `length` px and is
 * still in sight.
 */
function hasRoom(element: HTMLElement, side: 'Left' | 'Right', length: number) {
  let room = 0
  for (let box = element.parentElement; box?.style; box = box.parentElement)
    for (const kind of ['margin', 'padding'] as const)
      room += Number.parseFloat(box.style[`${kind}${side}`]) || 0
  return length <= room
}

/**
 * Undoes negative indents and margins that would push a text out of sight. In documents from Word, some texts begin to
 * the left of their column, and in articles, some boxes reach the edges of the screen.
 */
function keepInColumn(element: HTMLElement) {
  const { style } = element
  // The numbers of a list stand in its indent. If the article sets an indent that is too small for them, that value is
  // removed, so that the app's usual indent applies.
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

/** If an element is shifted to the left or right so far that a part of its text is out of sight, undoes the shift. */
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

/** Fits a picture to the screen. It keeps its proportions and is no higher than the markup says. */
function fitPicture(picture: HTMLImageElement) {
  const { style } = picture
  if (!isIn(picture, '.swiped')) {
    limit(style)
    // Pictures side by side share the width of the line. A small picture beside a text keeps its own width.
    if (isBlank(picture.parentElement?.textContent ?? '')) style.minWidth ||= '0'
  }
  // Lengths in the style take precedence over those in attributes.
  const height = style.height || `${/\d/.test(style.width) ? '' : picture.getAttribute('height')}px`
  // A picture whose height is less than that of a line of text is taken for a dividing line. Unlike other pictures, it
  // may be distorted. If the screen makes it narrower, it gets thinner, too.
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

/**
 * Removes the indent before a picture, as indents are meant for text. Pictures in paragraphs without text are slices of
 * one poster, so the gaps between these paragraphs are removed, too.
 */
function placePicture(picture: Element) {
  const paragraph = picture.closest<HTMLElement>('p, div, section, figure, li, td')
  if (!paragraph) return
  const before = picture.ownerDocument.createRange()
  before.setStart(paragraph, 0)
  before.setEndBefore(picture)
  if (isBlank(before.toString())) paragraph.style.textIndent = '0'
  if (paragraph.matches('p') && isBlank(paragraph.textContent)) paragraph.classList.add('pictures')
}

/**
 * The first pictures of an article, up to this number, load at once. The others wait until the user scrolls to them.
 */
const fetchedAtOnce = 10

/**
 * Loads a picture only when the user scrolls to it. Until then it needs a reserved space: without any height, all
 * pictures would be in sight and load at once.
 */
function fetchLater(picture: HTMLImageElement) {
  picture.loading = 'lazy'
  const beside = [picture.previousSibling, picture.nextSibling].map(node => node?.textContent ?? '')
  // The class `awaited` reserves space until the picture has loaded. A picture with text beside it is small, so it
  // needs no reserved space.
  if (beside.every(isBlank)) picture.classList.add('awaited')
}

/**
 * Fits markup to the width of a phone. Boxes of the class `swiped` scroll sideways if their content is too wide: those
 * around tables, and those that were written to scroll.
 */
export function fitMarkup(markup: ParentNode) {
  // In articles, 1rem means 16px. In the app, it is another length, so these lengths are converted to px.
  for (const element of markup.querySelectorAll('[style*="rem"]')) {
    const style = element.getAttribute('style')!
    element.setAttribute(
      'style',
      style.replace(/([\d.]+)rem\b/g, (_, length) => `${16 * length}px`),
    )
  }
  // In older web views, the elements of formulas have no `style`.
  const styled = [...markup.querySelectorAll<HTMLElement>('[style]')].filter(({ style }) => style)
  for (const element of styled)
    element.classList.toggle('swiped', /auto|scroll/.test(element.style.overflowX))
  for (const table of markup.querySelectorAll('table')) {
    if (isIn(table, 'table')) continue
    const box = table.ownerDocument.createElement('figure')
    box.className = isBlank(table.textContent) ? 'swiped pictures' : 'swiped'
    // Safari never makes a table narrower than its `width`, so a wide one is limited to the width of the screen.
    const width = widthOf(table)
    // Tables from online spreadsheets may have a width of 0 or 1, which means: as wide as all columns together.
    if (isFixed(width)) table.style.width = Number.parseFloat(width) > 1 ? `min(${width}, 100%)` : 'auto'
    // Some tables have columns of a fixed width, where long content would run over into the next cell. With `auto`,
    // such a column becomes wider.
    table.style.tableLayout = 'auto'
    table.replaceWith(box)
    box.append(table)
  }
  // Finds the boxes that may keep a negative margin. The search reads the `style` attributes, so it runs before the
  // loop below changes the styles: after that, the browser would first have to write each change into its attribute.
  const overlaps = new Set(markup.querySelectorAll(overlapping))
  for (const element of styled) {
    if (!overlaps.has(element)) keepRight(element)
    if (!isIn(element, '.swiped')) fitBox(element)
    if (!overlaps.has(element)) keepInColumn(element)
    // Some articles are hidden as a whole, until a script of their original page shows them. The app doesn't have that
    // script, so it shows them here.
    if (element.style.visibility === 'hidden') element.style.visibility = element.style.opacity = ''
  }
  for (const list of markup.querySelectorAll<HTMLOListElement>('ol[type]'))
    list.style.listStyleType ||= numberings[list.type] ?? ''
  for (const [i, picture] of markup.querySelectorAll('img').entries()) {
    // Without an `alt`, screen readers read out the name of the file.
    if (!picture.hasAttribute('alt')) picture.alt = ''
    // Some hosts refuse their pictures to other websites. So the request doesn't tell them which site it comes from.
    picture.referrerPolicy = 'no-referrer'
    fitPicture(picture)
    placePicture(picture)
    if (i >= fetchedAtOnce && !isIn(picture, '.swiped')) fetchLater(picture)
  }
}

/** Loads a picture again once there is a network. */
function askAgain(picture: HTMLImageElement) {
  const ask = () => {
    picture.src = picture.getAttribute('src')!
  }
  addEventListener('online', ask, { once: true })
}

let maps = 0

/**
 * Called when a picture has loaded or failed to load. Removes the space that was reserved for the picture. If parts of
 * it are links, their areas are scaled to its size on screen. If it failed because the phone is offline, it keeps its
 * space, and is requested again once there is a network.
 */
export function settlePicture({ type, target, currentTarget }: Event) {
  const picture = target as HTMLImageElement
  if (type === 'error' && !navigator.onLine) return askAgain(picture)
  picture.classList.remove('awaited')
  const written = [...(currentTarget as Element).querySelectorAll('map')].find(
    ({ name }) => `#${name}` === picture.useMap,
  )
  if (!written) return
  const map = written.cloneNode(true) as HTMLMapElement
  // Pages that are open below this one may have an image map of the same name, which the browser would use instead.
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
