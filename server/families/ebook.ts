/*
 * Serves e-books as chapter lists, as PDF details and as rich text, and offers the book files for
 * download. The document calls first resolve an id to a place and then fetch what the user gets
 * for it.
 */
import { bookFiles, bookListOf, pdfOf, placeOf, richTextOf } from '../data/books'
import { answer, refuse, success } from '../respond'

answer('ebook/chapter', ({ fields, user, request }) => {
  const book = bookListOf(user, request.url, fields.id)
  return book ? success(book) : refuse('电子书不存在或已下架')
})

answer('ebook/chapter_second', ({ fields, user, request }) => {
  // A missing chapter becomes an empty text, because undefined would make this the same call as
  // the one for the whole book.
  const chapter = bookListOf(user, request.url, fields.course_id, fields.chapter_id ?? '')
  return chapter ? success(chapter) : refuse('章节不存在')
})

answer('ebook/info', ({ fields, user, request }) => {
  const place = placeOf(fields.id)
  return place ? success({ info: pdfOf(user, request.url, place) }) : refuse('文档不存在')
})

answer('ebook/content', ({ fields, user }) => {
  const place = placeOf(fields.id)
  const info = place && richTextOf(user, place)
  // If the place was found but gave no text, the user is told to buy the book; otherwise the
  // document doesn't exist.
  return info ? success({ info }) : refuse(place ? '请先购买该电子书' : '文档不存在')
})

const headers = { 'Content-Type': 'application/pdf', 'Content-Disposition': 'attachment' }

for (const [name, print] of bookFiles)
  answer(`files/ebooks/${name}`, () => new Response(print(), { headers }), 'guest')
