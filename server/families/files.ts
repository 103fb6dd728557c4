import { readFile } from 'node:fs/promises'
import { answer } from '../answers'
import { guidePictures } from '../data/guidePictures'
import { heartSound, infarctionTrace } from '../media'

const monitor = new URL('../media/ecg.webm', import.meta.url)
const phone = new URL('../media/phone.svg', import.meta.url)

for (const { path, svg } of guidePictures) {
  const headers = { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=3600' }
  answer(`files/static${path}`, () => new Response(svg, { headers }), 'guest')
}

const media = (type: string, body: BodyInit) =>
  new Response(body, { headers: { 'Content-Type': type, 'Cache-Control': 'max-age=3600' } })

answer('files/static/index1/phone.png', async () => media('image/svg+xml', await readFile(phone)), 'guest')

// What questions show and play.
answer('files/media/ecg.svg', () => media('image/svg+xml', infarctionTrace()), 'guest')
answer('files/media/heart.wav', () => media('audio/wav', heartSound()), 'guest')
answer('files/media/ecg.webm', async () => media('video/webm', await readFile(monitor)), 'guest')
