const beatsPerMinute = 90
const seconds = 10
const rate = 8000

/** A single heart sound: a low tone that fades quickly. `since`: the seconds since it began. */
const thump = (since: number, pitch: number) =>
  since < 0 || since > 0.15 ? 0 : Math.sin(2 * Math.PI * pitch * since) * Math.exp(-since * 35)

/** Ten seconds of heart sounds, as a WAV file. A sample question asks the user to count the beats. */
export function heartSound(): Uint8Array<ArrayBuffer> {
  const samples = seconds * rate
  const file = new DataView(new ArrayBuffer(44 + samples))
  const write = (at: number, text: string) =>
    [...text].forEach((char, i) => {
      file.setUint8(at + i, char.charCodeAt(0))
    })
  write(0, 'RIFF')
  file.setUint32(4, 36 + samples, true)
  write(8, 'WAVEfmt ')
  file.setUint32(16, 16, true)
  file.setUint16(20, 1, true)
  file.setUint16(22, 1, true)
  file.setUint32(24, rate, true)
  file.setUint32(28, rate, true)
  file.setUint16(32, 1, true)
  file.setUint16(34, 8, true)
  write(36, 'data')
  file.setUint32(40, samples, true)
  for (let i = 0; i < samples; i++) {
    const inBeat = (i / rate) % (60 / beatsPerMinute)
    const level = thump(inBeat - 0.05, 70) + 0.7 * thump(inBeat - 0.32, 95)
    file.setUint8(44 + i, 128 + 110 * level)
  }
  return new Uint8Array(file.buffer)
}

/**
 * The height of an ECG curve at a `moment` of a heartbeat, from 0 (its beginning) to 1 (its end). `st`: how far the ST
 * segment is raised.
 */
function heartTrace(moment: number, st = 0): number {
  const wave = (at: number, width: number, height: number) =>
    height * Math.exp(-(((moment - at) / width) ** 2))
  const raised = st / (1 + Math.exp(-(moment - 0.4) * 60)) / (1 + Math.exp((moment - 0.68) * 40))
  return (
    wave(0.18, 0.03, 0.12) +
    wave(0.345, 0.009, -0.1) +
    wave(0.37, 0.012, 1) +
    wave(0.395, 0.01, -0.22) +
    wave(0.6, 0.05, 0.25) +
    raised
  )
}

const leads = ['V1', 'V2', 'V3', 'V4', 'V5', 'V6']

/** The chest leads of an ECG that shows an anterior infarction, on squared paper. */
export function infarctionTrace(): string {
  const traces = leads.map((lead, row) => {
    const left = 40 + 380 * (row % 2)
    const base = 130 + 170 * Math.floor(row / 2)
    const points = Array.from({ length: 340 }, (_, x) => {
      const height = heartTrace((x / 113) % 1, row < 4 ? 0.45 : 0)
      return `${left + x},${(base - 70 * height).toFixed(1)}`
    })
    return `<text x="${left}" y="${base - 84}">${lead}</text><polyline points="${points.join(' ')}"/>`
  })
  return `<svg xmlns="http://www.w3.org/2000/svg" width="800" height="560" viewBox="0 0 800 560">
<defs><pattern id="p" width="20" height="20" patternUnits="userSpaceOnUse"><path d="M20 0H0V20" fill="none" stroke="#f6b9c4"/></pattern></defs>
<rect width="100%" height="100%" fill="#fff7f8"/><rect width="100%" height="100%" fill="url(#p)"/>
<g fill="none" stroke="#222" stroke-width="2" stroke-linejoin="round">${traces.join('').replaceAll('<text', '<text fill="#222" stroke="none" font-family="sans-serif" font-size="20"')}</g></svg>`
}
