/*
 * Draws an SVG poster as text: a gradient, a headline, one card per entry of `facts`, and a QR
 * code, the only part that depends on the argument.
 */
import { drawQr } from '../pictures'

/**
 * The third card ends at y 792. A fourth would end at 952 and overlap the QR code's panel, which
 * starts at 880.
 */
const facts = [
  ['真题难度', '命题组老师每月出卷'],
  ['限时开考', '按真实考场的步骤进行'],
  ['当场出分', '错题解析马上就看'],
]

/** The picture that invites to the monthly exam; its QR code leads to `link`. */
export async function mockPoster(link: string): Promise<string> {
  // Only the first match is replaced, so the position goes to the outermost element. It leaves a
  // margin of 20 around the code inside its panel.
  const code = (await drawQr(link)).replace('<svg ', '<svg x="265" y="900" width="220" height="220" ')
  // The code comes last, to be painted over its panel, and outside the group, whose white fill it
  // would otherwise inherit.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="750" height="1240" viewBox="0 0 750 1240">
<defs><linearGradient id="g" x2=".4" y2="1"><stop stop-color="#cf3a74"/><stop offset="1" stop-color="#5661c9"/></linearGradient></defs>
<rect width="750" height="1240" fill="url(#g)"/>
<circle cx="690" cy="120" r="200" fill="#fff" opacity=".14"/><circle cx="40" cy="1100" r="220" fill="#fff" opacity=".12"/>
<g font-family="PingFang SC,Noto Sans CJK SC,sans-serif" fill="#fff" text-anchor="middle">
<text x="375" y="200" font-size="92" font-weight="600">每月模考</text>
<text x="375" y="268" font-size="34">考前先考一次，心里有底</text>
${facts
  .map(
    (
      [title, text],
      i,
    ) => `<g transform="translate(75 ${340 + 160 * i})"><rect width="600" height="132" rx="28" opacity=".94"/>
<text x="300" y="60" font-size="36" font-weight="600" fill="#c2386a">${title}</text><text x="300" y="104" font-size="28" fill="#555">${text}</text></g>`,
  )
  .join('')}
<rect x="245" y="880" width="260" height="260" rx="28"/>
<text x="375" y="1192" font-size="28">长按识别二维码，马上报名</text></g>
${code}</svg>`
}
