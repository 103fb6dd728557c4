/**
 * Draws four pictures as SVG text when the module loads and stores them by path. `svg` wraps the
 * shapes in a root element of fixed size, and `drawGift` places the same gift box in three of them
 * at different scales. The paths end in .png or .gif although the content is SVG, so the answer's
 * media type must not be derived from the extension.
 */
const sans = 'font-family="PingFang SC,Noto Sans CJK SC,sans-serif"'

/**
 * The outline spans x = 7 to 41, which gives a width of 34. At scale 2.5 and shifted by 40, it
 * reaches from 57.5 to 142.5, the middle of the 200 wide share picture.
 */
const gift =
  'M7 17h34v8H7zM11 25v16h26V25M24 17v24M24 17C20 7 10 7 12 13c1 3 6 4 12 4zM24 17c4-10 14-10 12-4-1 3-6 4-12 4z'

/**
 * Each step becomes a card in the guide, at y = 560, 792 and 1024. Cards are 196 high, so the
 * third ends at 1220, above the closing line at 1310; a fourth would cover that line. SVG text
 * doesn't wrap, so keep the texts short.
 */
const steps = [
  ['选一章', '点开带锁的题库章节或视频课'],
  ['发给好友', '微信好友或学习群都可以'],
  ['一起免费学', '好友点击链接，本章立即解锁'],
]

/**
 * `content` is inserted as it is, so characters like & or < in texts must already be escaped.
 */
const svg = (width: number, height: number, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${content}</svg>`

/**
 * The transform scales the stroke, too: a width of 3 at scale 2.5 is drawn 7.5 wide. The lines are
 * white and unfilled, so they need a coloured background.
 */
const drawGift = (transform: string, width: number) =>
  `<path transform="${transform}" d="${gift}" fill="none" stroke="#fff" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`

/** Pictures for the pages of the "免费专区" (free courses and gifts). The keys are their paths on the server. */
export const freePictures = {
  'files/static/free/share.png': svg(
    200,
    200,
    `<rect width="200" height="200" fill="#cf3a74"/>${drawGift('translate(40 26) scale(2.5)', 3)}
<text x="100" y="176" font-size="30" font-weight="600" text-anchor="middle" fill="#fff" ${sans}>免费学</text>`,
  ),
  'files/static/free/home.png': svg(
    100,
    100,
    `<circle cx="50" cy="50" r="47" fill="#fff" stroke="#f0f0f0" stroke-width="2"/>
<path d="M27 49l23-20 23 20M33 45v26h34V45M44 71V57h12v14" fill="none" stroke="#ff83a8" stroke-width="5" stroke-linecap="round" stroke-linejoin="round"/>`,
  ),
  'files/static/free/nav.gif': svg(
    120,
    132,
    `<circle cx="60" cy="60" r="56" fill="#ffb45c"/>
<g><animateTransform attributeName="transform" type="rotate" dur="2s" repeatCount="indefinite" keyTimes="0;.1;.2;.3;.4;1" values="0 60 60;-12 60 60;12 60 60;-8 60 60;0 60 60;0 60 60"/>${drawGift('translate(30 20) scale(1.25)', 3.4)}</g>
<rect x="8" y="88" width="104" height="40" rx="20" fill="#c9421f"/>
<text x="60" y="116" font-size="25" font-weight="600" text-anchor="middle" fill="#fff" ${sans}>攻略</text>`,
  ),
  'files/static/free/guide.png': svg(
    750,
    1560,
    `<defs><linearGradient id="g" x2=".3" y2="1"><stop stop-color="#ffb3c8"/><stop offset="1" stop-color="#8fb9ff"/></linearGradient></defs>
<rect width="750" height="1560" fill="url(#g)"/>
<circle cx="680" cy="240" r="220" fill="#fff" opacity=".14"/><circle cx="40" cy="1330" r="240" fill="#fff" opacity=".12"/>
<g ${sans}>
${drawGift('translate(315 215) scale(2.5)', 3)}
<text x="375" y="420" font-size="68" font-weight="600" text-anchor="middle" fill="#8f1a45">免费专区攻略</text>
<text x="375" y="480" font-size="32" text-anchor="middle" fill="#8f1a45">三步解锁题库章节和名师视频</text>
${steps
  .map(
    ([title, text], i) => `<g transform="translate(60 ${560 + 232 * i})">
<rect width="630" height="196" rx="36" fill="#fff"/><circle cx="98" cy="98" r="46" fill="#ffeef3"/>
<text x="98" y="115" font-size="48" font-weight="600" text-anchor="middle" fill="#ff83a8">${i + 1}</text>
<text x="176" y="88" font-size="38" font-weight="600" fill="#2d2d2d">${title}</text>
<text x="176" y="138" font-size="28" fill="#777">${text}</text></g>`,
  )
  .join('')}
<text x="375" y="1310" font-size="28" text-anchor="middle" fill="#27469a">每位好友仅可助力一次</text>
</g>`,
  ),
}
