// Editors write markup for pages of any width. On a phone all of it has to be seen, if need be by a swipe.

/** A length that follows nothing around it. */
const isFixed = (length: string) => /^[\d.]+[a-z]+$/.test(length)

/** What is lower has no room for a line: it is a decoration. */
const lineHeight = 16

/** So many letters are a label, which has room on any screen. */
const labelLength = 6

const isBlank = (text: string) => !text.trim()

const isIn = (element: Element, selector: string) => !!element.parentElement?.closest(selector)

/** At most as wide as there is room. */
function limit(style: CSSStyleDeclaration) {
  style.maxWidth = /\d/.test(style.maxWidth) ? `min(${style.maxWidth}, 100%)` : '100%'
}

/** What becomes narrower takes more lines, and the room for them. */
function fitBox({ style, textContent }: HTMLElement) {
  if (isFixed(style.minWidth)) style.minWidth = `min(${style.minWidth}, 100%)`
  if (isFixed(style.width)) {
    limit(style)
    style.boxSizing = 'border-box'
    // Beside a long text, circles stay round.
    style.minWidth ||= `min(${style.width}, 20%)`
  }
  // As wide as its words, which may take several lines now.
  if (style.flex === '0 0 0%') style.flex = 'initial'
  if (/auto|scroll/.test(style.overflowX + style.overflowY)) return
  if (!isBlank(textContent)) {
    style.maxHeight = 'none'
    if (isFixed(style.height) && Number.parseFloat(style.height) >= lineHeight) {
      style.minHeight = style.height
      // Unlike "auto", it isn't stretched beside a higher text.
      style.height = 'fit-content'
    }
  }
  if (style.whiteSpace === 'nowrap' && textContent.trim().length > labelLength) style.whiteSpace = 'normal'
  if (style.whiteSpace === 'pre') style.whiteSpace = 'pre-wrap'
}

/** Word lets texts begin to the left of their column. */
function keepInColumn({ style }: HTMLElement) {
  if (style.marginLeft.startsWith('-')) style.marginLeft = '0'
  if (style.marginRight.startsWith('-')) style.marginRight = '0'
  const start = [style.textIndent, style.marginLeft, style.paddingLeft]
    .map(length => Number.parseFloat(length) || 0)
    .reduce((sum, length) => sum + length)
  if (start < 0) style.textIndent = '0'
}

/** Keeps its shape, and is no higher than written. */
function fitPicture(picture: HTMLImageElement) {
  const { style } = picture
  if (!isIn(picture, '.swiped')) limit(style)
  if (style.objectFit) return
  style.maxHeight = style.height || `${picture.getAttribute('height')}px`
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

/** What is `swiped` keeps its width: tables, and boxes that were written to scroll sideways. */
export function fitMarkup(markup: ParentNode) {
  // Formulas have none in older web views.
  const styled = [...markup.querySelectorAll<HTMLElement>('[style]')].filter(({ style }) => style)
  for (const element of styled)
    element.classList.toggle('swiped', /auto|scroll/.test(element.style.overflowX))
  for (const table of markup.querySelectorAll('table')) {
    if (isIn(table, 'table')) continue
    const box = table.ownerDocument.createElement('figure')
    box.className = isBlank(table.textContent) ? 'swiped pictures' : 'swiped'
    // Safari takes it for the least.
    const width = table.style.width || `${table.getAttribute('width')}px`
    if (isFixed(width)) table.style.width = `min(${width}, 100%)`
    table.replaceWith(box)
    box.append(table)
  }
  for (const element of styled) {
    if (!isIn(element, '.swiped')) fitBox(element)
    if (element.matches('p, li, table, h1, h2, h3')) keepInColumn(element)
    // Whole articles are, until a script of their own page shows them.
    if (element.style.visibility === 'hidden') element.style.visibility = element.style.opacity = ''
  }
  for (const picture of markup.querySelectorAll('img')) {
    // Without it, the name of the file is read out.
    if (!picture.hasAttribute('alt')) picture.alt = ''
    // The hosts of articles show their pictures to nobody who comes from elsewhere.
    picture.referrerPolicy = 'no-referrer'
    fitPicture(picture)
    placePicture(picture)
  }
}
