/*
 * Serves pictures, sounds, contract documents and videos, all of them open to guests. Drawn files
 * go through `media`, which sets the type and lets browsers keep them for an hour, and `drawn`
 * adds a 404 for documents that don't exist. Videos have a handler of their own that can send a
 * part of a file.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { drawAgreement, drawReceipt, drawStandardText } from '../data/contractPictures'
import { agreementWith, receiptWith } from '../data/contracts'
import { guidePictures } from '../data/guidePictures'
import { scribble } from '../data/signatures'
import { heartSound, infarctionTrace } from '../media'
import { answer } from '../respond'

const phone = join(import.meta.dirname, '../media/phone.svg')

const media = (type: string, body: BodyInit) =>
  new Response(body, { headers: { 'Content-Type': type, 'Cache-Control': 'max-age=3600' } })

for (const { path, svg } of guidePictures)
  answer(`files/static${path}`, () => media('image/svg+xml', svg), 'guest')

// The path ends in `.png` but the content is SVG, so browsers depend on the `Content-Type` header
// to show it.
answer('files/static/index1/phone.png', async () => media('image/svg+xml', await readFile(phone)), 'guest')

// Pictures and sounds in questions.
answer('files/media/ecg.svg', () => media('image/svg+xml', infarctionTrace()), 'guest')
answer('files/media/heart.wav', () => media('audio/wav', heartSound()), 'guest')

const drawn = (svg?: string) => (svg ? media('image/svg+xml', svg) : new Response(null, { status: 404 }))

// Agreements, receipts and the signatures on them.
answer('files/contract/signature.svg', () => drawn(scribble), 'guest')
answer('files/contract/text.svg', ({ fields }) => drawn(drawStandardText(Number(fields.subject))), 'guest')
answer(
  'files/contract/document.svg',
  ({ fields }) => {
    const agreement = agreementWith(fields.no)
    return drawn(agreement && drawAgreement(agreement))
  },
  'guest',
)
answer(
  'files/contract/receipt.svg',
  ({ fields }) => {
    // Without a number, `drawReceipt` runs with no receipt. A number that matches nothing gives a
    // 404 instead.
    const found = receiptWith('receipt_no', fields.no)
    return drawn(found || !fields.no ? drawReceipt(found) : undefined)
  },
  'guest',
)

/**
 * A video gets a route only if it is listed here. The key is also its file name in the media
 * folder.
 */
const videoTypes = {
  'ecg.webm': 'video/webm',
  'lesson.webm': 'video/webm',
  'preview.webm': 'video/webm',
  'stream.m3u8': 'application/vnd.apple.mpegurl',
  'stream.mp4': 'video/mp4',
  'upright.webm': 'video/webm',
}

/** Browsers load a video in parts. If the server sent only whole files, users couldn't seek. */
for (const [name, type] of Object.entries(videoTypes))
  answer(
    `files/media/${name}`,
    async ({ request }) => {
      const file = await readFile(join(import.meta.dirname, '../media', name))
      // Only a single range with a start is understood. `bytes=-500` or a list of ranges doesn't
      // match, and the whole file is sent.
      const [, from, to] = request.headers.get('range')?.match(/^bytes=(\d+)-(\d*)$/) ?? []
      const headers = { 'Content-Type': type, 'Accept-Ranges': 'bytes' }
      if (!from) return new Response(file, { headers })
      const first = Number(from)
      // With a file of 1000 bytes, `bytes=900-` and `bytes=900-2000` both end at byte 999.
      // `bytes=1000-` starts after the last byte and gets a 416.
      const last = Math.min(Number(to || file.length), file.length - 1)
      if (first > last) return new Response(null, { status: 416 })
      // `last` is included in the range, but the end of `subarray` is not, hence the 1 added.
      return new Response(file.subarray(first, last + 1), {
        status: 206,
        headers: { ...headers, 'Content-Range': `bytes ${first}-${last}/${file.length}` },
      })
    },
    'guest',
  )
