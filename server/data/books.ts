import { type PrintedPage, printed } from '../pdf'
import type { User } from '../users'
import { nursingNotes, rhymes } from './bookNotes'
import { campaignBooks, courseOf, mayUse, sharedChapters } from './courses'
import { questionBank } from './questionBank'
import { priceFor } from './sales'
import { subjectQuestions } from './subjectQuestions'

/**
 * A document, or a chapter with documents. Only users who have the book, by its purchase or by a membership, can read
 * it, unless `isTrial`, `isShared` or `hasNoLock` is true.
 */
interface Entry {
  id: number
  name: string
  documents?: Entry[]
  /** The pages of a PDF. A document with neither `pages` nor `notes` has been withdrawn. */
  pages?: PrintedPage[]
  /** The name of the PDF file, if it isn't the id. */
  file?: string
  /** The text of a document that isn't a PDF, line by line. The words to learn by heart stand in square brackets. */
  notes?: string[]
  /** The colour of the words to learn by heart. */
  color?: string
  /** true: users can test their memory by hiding the words to learn by heart, without buying the book. */
  free?: boolean
  isTrial?: boolean
  /** Users who haven't bought the book can unlock this document or chapter by sharing it with friends. */
  isShared?: boolean
  hasNoLock?: boolean
}

const withoutBrackets = (note: string) => note.replace(/[[\]]/g, '')

const handout = (heading: string, notes: string[], wide = false): PrintedPage => ({
  heading,
  paragraphs: notes.map(withoutBrackets),
  wide,
})

/** Questions on internal medicine that make sense on paper, without pictures, sound or video. */
const printable = [
  ...questionBank.filter(
    ({ topic, stem, more }) =>
      ['循环', '呼吸', '消化', '综合'].includes(topic) && !more?.iv_type && !stem.includes('\n'),
  ),
  ...['心力衰竭', '洋地黄', '吸氧与吸痰', '胰岛素', '甲状腺', '昏迷评分', '心肺复苏'].flatMap(
    subject => subjectQuestions.get(subject)!,
  ),
]

const questionPages = Array.from({ length: Math.ceil(printable.length / 3) }, (_, i) => ({
  heading: `常考问题（${i + 1}）`,
  paragraphs: printable.slice(3 * i, 3 * i + 3).flatMap(({ stem, options, answer, analyze }) => {
    const words = options ? [...answer].map(letter => options['ABCDE'.indexOf(letter)]).join('；') : answer
    return [`问：${stem}`, `答：${words}`, analyze]
  }),
}))

const subjects = Object.entries(nursingNotes)

const nursing: Entry[] = [
  ...subjects.map(([name, notes], i) => {
    const id = 30101 + i
    const documents: Entry[] = [
      { id: 10 * id, name: `${name} 重点笔记`, notes, color: i % 2 ? 'rgb(0, 128, 0)' : '#e6456b' },
      { id: 10 * id + 1, name: `${name} 讲义`, pages: [handout(name, notes)] },
    ]
    if (i === 0) documents[0]!.isTrial = true
    if (i === 1) documents[1]!.file = '讲义&图表'
    if (i === 2) documents.push({ id: 10 * id + 2, name: `${name} 旧版讲义` })
    return { id, name: `第${'一二三四五六七八九十'[i]}章 ${name}病人的护理`, documents, isTrial: i === 0 }
  }),
  {
    id: 30111,
    name: '高频考点全书（打印版）',
    pages: [
      handout('内科护理学 高频考点', [
        '先看问题，遮住答案回想；答不出的做上记号，隔天再看。',
        ...Object.keys(nursingNotes),
      ]),
      ...subjects.map(([name, notes], i) => handout(name, notes, i === 5)),
      ...questionPages,
    ],
  },
  { id: 30112, name: '考前一页纸', notes: subjects.map(([, notes]) => notes[0]!) },
]

const rhyme = (id: number, name: string, more: Partial<Entry> = {}): Entry => ({
  id,
  name: `${name}口诀`,
  notes: rhymes[name],
  color: '#2a67ca',
  ...more,
})

const basics: Entry[] = [
  {
    id: 30201,
    name: '查对与测量口诀',
    isTrial: true,
    documents: [
      rhyme(302011, '三查八对', { isTrial: true, free: true }),
      {
        id: 302012,
        name: '三查八对 挂图',
        pages: [handout('三查八对', rhymes.三查八对!)],
        isTrial: true,
      },
      rhyme(302013, '生命体征', { isShared: true }),
    ],
  },
  rhyme(30202, '输液速度', { isTrial: true }),
  rhyme(30203, '急救药品', { isShared: true, hasNoLock: true }),
  { id: 30204, name: '无菌技术口诀', isShared: true, documents: [rhyme(302041, '无菌技术')] },
  rhyme(30205, '静脉穿刺'),
  { id: 30206, name: '全部口诀（打印版）', pages: Object.entries(rhymes).map(entry => handout(...entry)) },
]

const books: Record<number, Entry[]> = {
  301: nursing,
  302: basics,
  ...Object.fromEntries(
    campaignBooks.map(({ id }, i) => {
      const [name, notes] = subjects[i]!
      const color = '#2a67ca'
      return [
        id,
        [
          { id: 100 * id, name: `${name} 试读`, notes: notes.slice(0, 1), color, isTrial: true },
          { id: 100 * id + 1, name: `${name} 重点笔记`, notes, color },
        ],
      ]
    }),
  ),
}

/** The chapters of a book, each with its printable documents. */
export const printedIn = (course: number) =>
  (books[course] ?? [])
    .map(({ documents, ...chapter }) => ({
      id: chapter.id,
      name: chapter.name,
      items: (documents ?? [chapter]).filter(({ pages }) => pages).map(({ id, name }) => ({ id, name })),
    }))
    .filter(({ items }) => items.length)

/** How many chapters and pages a book has. A document that isn't a PDF counts as one page. */
export function bookFigures(course: number) {
  const chapters = books[course] ?? []
  const documents = chapters.flatMap(chapter => chapter.documents ?? [chapter])
  return {
    ebook_num: chapters.length,
    ebook_page: documents.reduce((sum, { pages }) => sum + (pages?.length ?? 1), 0),
  }
}

/**
 * All documents and chapters of the books. `course`: the id of the book. `chapter`: for a document, the chapter that
 * contains it, and for a chapter, the chapter itself.
 */
const places = Object.entries(books).flatMap(([course, chapters]) =>
  chapters.flatMap(chapter =>
    [chapter, ...(chapter.documents ?? [])].map(entry => ({ entry, course: Number(course), chapter })),
  ),
)
type Place = (typeof places)[number]

export const placeOf = (id: unknown) => places.find(({ entry }) => entry.id === Number(id))

const owns = (user: User, { course }: Place) => mayUse(user, course)

const isUnlocked = (user: User, place: Place) =>
  owns(user, place) || [place.entry, place.chapter].some(({ id }) => sharedChapters(user).has(id))

const mayRead = (user: User, place: Place) =>
  isUnlocked(user, place) || !!place.entry.isTrial || !!place.entry.hasNoLock

/** The PDF files of the sample books: for each file name, a function that makes the file. */
export const bookFiles = new Map(
  places.flatMap(({ entry: { id, pages, file = id } }) =>
    pages ? [[`${file}.pdf`, () => printed(pages)] as const] : [],
  ),
)

/**
 * The full address of a PDF. Downloads in the web edition need the server's name in it. `host` can be any full address
 * on this server, like that of a request: only the part before the path is used.
 */
const addressOf = ({ id, pages, file = String(id) }: Entry, host: string) =>
  pages ? new URL(`/files/ebooks/${file}.pdf`, host).href : ''

/** Lists the chapters of a book or, if `chapter_id` is given, the documents in that chapter. */
export function bookListOf(user: User, host: string, course_id: unknown, chapter_id?: unknown) {
  const course = courseOf(course_id)
  const chapters = books[Number(course_id)]
  const chapter = chapters?.find(({ id }) => id === Number(chapter_id))
  const entries = chapter_id === undefined ? chapters : chapter?.documents
  if (!course || !chapters || !entries) return undefined
  const { id, title, cover_img, sold } = course
  const isOwned = mayUse(user, id)
  return {
    info: {
      id,
      title,
      subtitle: '碎片时间，看一页记一页',
      cover_img,
      [chapter ? 'virtual_sale_num' : 'read_num']: 1200 + sold,
      node_num: chapters.length,
      effective_time: '',
      buy_status: isOwned ? 1 : 0,
      ...(chapter && { chapter_name: chapter.name }),
    },
    lists: entries.map(entry => ({
      id: entry.id,
      name: entry.name,
      ...(!chapter && { node_type: entry.documents ? 1 : 2, node_num: entry.documents?.length ?? 1 }),
      ebook_type: entry.notes ? 1 : 0,
      try_num: entry.isTrial ? 1 : 0,
      share_status: entry.isShared ? 1 : 0,
      ...(!entry.hasNoLock && { lock_status: isUnlocked(user, placeOf(entry.id)!) ? 1 : 0 }),
      ebook_url: isOwned ? addressOf(entry, host) : '',
    })),
  }
}

export const pdfOf = (user: User, host: string, place: Place) => ({
  name: place.entry.name,
  buy_status: mayRead(user, place) ? 1 : 0,
  ebook_url: mayRead(user, place) ? addressOf(place.entry, host) : '',
})

function markup({ notes = [], color = '' }: Entry): string {
  const marked = color ? `<span style="color:${color};font-weight:600">$1</span>` : '$1'
  const lines = notes.map((note, i) => `<p>${i + 1}. ${note.replace(/\[(.*?)\]/g, marked)}</p>`)
  return `${lines.join('')}<p style="color:#666">遮住答案先回想，再对照原文。</p>`
}

/** The content of a book's document that is a formatted text, not a PDF. Undefined if the user may not read it. */
export const richTextOf = (user: User, place: Place) =>
  mayRead(user, place)
    ? {
        name: place.entry.name,
        ebook_content: markup(place.entry),
        ebook_color: place.entry.color ?? '',
        course_id: place.course,
        price: priceFor(user, courseOf(place.course)!),
        buy_status: owns(user, place) ? 1 : 0,
        free_status: place.entry.free ? 1 : 0,
      }
    : undefined
