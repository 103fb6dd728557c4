import { mkdir, readdir, readFile, stat, writeFile } from 'node:fs/promises'
import { dirname, join, relative } from 'node:path'
import { crc32, deflateSync, inflateSync } from 'node:zlib'
import { comesWithBuild } from '../server/pictures.ts'
import { answerers } from '../server/respond.ts'
import { createSampleServer } from '../server/sampleServer.ts'
import { launchBrowser } from './browser.ts'

// Draws the app's pictures from SVG sources: art/<path>.svg becomes public/static/<path>. The file name contains the
// format: home.png.svg, card.jpg.svg. Sources in the folder of a page, art/pages/…, go to public/pages/….
// The app also expects some pictures on the file host. This script gets them from the sample server, which draws them,
// and saves them in public/files/….
// Without --all, only pictures are drawn that are missing or older than their source in art/.

const sources = join(import.meta.dirname, '../art')
const pictures = join(import.meta.dirname, '../public')
const all = process.argv.includes('--all')

const changedAt = async (path: string) => (await stat(path).catch(() => undefined))?.mtimeMs ?? 0

function size(svg: string, name: 'width' | 'height'): number {
  const value = Number(svg.match(new RegExp(`<svg[^>]*? ${name}="(\\d+)"`))?.[1])
  if (!value) throw new Error(`The <svg> has no ${name}`)
  return value
}

/** A part of a PNG: length, type, data and checksum. All but the data take four bytes. */
function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data])
  const ends = Buffer.alloc(8)
  ends.writeUInt32BE(data.length, 0)
  ends.writeUInt32BE(crc32(body), 4)
  return Buffer.concat([ends.subarray(0, 4), body, ends.subarray(4)])
}

/** Compresses a PNG screenshot from the browser again, at the highest level. That makes it about a third smaller. */
function packed(png: Buffer): Buffer {
  const signature = 8
  const kept: Buffer[] = [png.subarray(0, signature)]
  const pixels: Buffer[] = []
  for (let at = signature; at < png.length; ) {
    const end = at + 12 + png.readUInt32BE(at)
    const type = png.toString('latin1', at + 4, at + 8)
    if (type === 'IEND')
      kept.push(chunk('IDAT', deflateSync(inflateSync(Buffer.concat(pixels)), { level: 9 })))
    if (type === 'IDAT') pixels.push(png.subarray(at + 8, end - 4))
    else kept.push(png.subarray(at, end))
    at = end
  }
  return Buffer.concat(kept)
}

const browser = await launchBrowser()
const page = await browser.newPage()

async function draw(svg: string, picture: string) {
  await page.setViewportSize({ width: size(svg, 'width'), height: size(svg, 'height') })
  await page.setContent(`<style>body { margin: 0 } svg { display: block }</style>${svg}`)
  await mkdir(dirname(picture), { recursive: true })
  if (picture.endsWith('.jpg')) await page.screenshot({ path: picture, type: 'jpeg', quality: 88 })
  // Writes a PNG, even if the file's name ends in ".gif": browsers go by a picture's content, not by its name.
  else await writeFile(picture, packed(await page.screenshot({ omitBackground: true })))
  console.log(relative(process.cwd(), picture))
}

const files = (await readdir(sources, { recursive: true }))
  .filter(file => /\.(png|jpg)\.svg$/.test(file))
  .sort()
for (const file of files) {
  const source = join(sources, file)
  const folder = file.startsWith('pages') ? pictures : join(pictures, 'static')
  const picture = join(folder, file.slice(0, -'.svg'.length))
  if (all || (await changedAt(picture)) < (await changedAt(source)))
    await draw(await readFile(source, 'utf8'), picture)
}

const server = await createSampleServer()
for (const path of answerers.keys()) {
  const picture = join(pictures, path)
  if (comesWithBuild(path) && (all || !(await changedAt(picture))))
    await draw(await (await server.request(`/${path}`)).text(), picture)
}
await browser.close()

const officialAccount = 'files/qr/official.png'
await mkdir(join(pictures, dirname(officialAccount)), { recursive: true })
const code = await server.request(`/${officialAccount}`)
await writeFile(join(pictures, officialAccount), Buffer.from(await code.arrayBuffer()))
