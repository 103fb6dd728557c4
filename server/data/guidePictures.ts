/**
 * Builds SVG pictures from a small table, each showing a white card with an icon, a title, two
 * lines of text, a row of progress dots and a button. Each entry of `guides` supplies the colours
 * and the steps, and `draw` turns one step into markup. The list at the end pairs that markup with
 * a path made of the guide's prefix and the step's number, counted from 1. This happens once, when
 * the module loads, so later changes to the table would have no effect on the pictures.
 */
interface Guide {
  /** Where the guide's pictures are in the file host's folder `static`: "/guide/index" for "/guide/index1.png" etc. */
  path: string
  /**
   * `light` fills the card's upper part and the icon, `full` colours the current dot and starts
   * the gradient of button and icon outline, and `deep` ends that gradient and tints the shadows.
   */
  tint: [light: string, full: string, deep: string]
  /**
   * The texts go into the markup unescaped, so they can't contain `&` or `<`. SVG doesn't wrap
   * them either, so each has to fit the card's width of 600.
   */
  steps: [icon: string, title: string, first: string, second: string][]
}

/**
 * Path data on a grid of 48 by 48. `draw` scales it by 3 to 144 and moves it to (303, 371), which
 * puts the grid's centre at (375, 443), the middle of the tile. Pieces such as `h.01` show up as
 * dots only because the stroke has round caps.
 */
const icons = {
  subjects: 'M9 9h12v12H9zM27 9h12v12H27zM9 27h12v12H9zM33 27v12M27 33h12',
  calendar: 'M8 12h32v28H8zM8 21h32M17 7v9M31 7v9M18 30l4 4 8-8',
  paper: 'M11 7h19l7 7v27H11zM30 7v7h7M18 22h12M18 29h12M18 35h6',
  bulb: 'M24 6a13 13 0 0 0-7 24v5h14v-5a13 13 0 0 0-7-24zM19 42h10',
  gift: 'M7 17h34v8H7zM11 25v16h26V25M24 17v24M24 17C20 7 10 7 12 13c1 3 6 4 12 4zM24 17c4-10 14-10 12-4-1 3-6 4-12 4z',
  wrong: 'M10 8h23a5 5 0 0 1 5 5v27H15a5 5 0 0 1-5-5zM19 18l10 10M29 18L19 28',
  crown: 'M6 15l9 8 9-13 9 13 9-8-4 22H10z',
  video: 'M7 10h34v28H7zM20 18v12l10-6z',
  list: 'M8 13l3 3 6-6M8 25l3 3 6-6M8 37l3 3 6-6M24 13h16M24 25h16M24 37h16',
  tag: 'M7 7h17l17 17-17 17L7 24zM16 16h.01',
  chat: 'M7 9h34v24H23l-9 8v-8H7zM16 21h.01M24 21h.01M32 21h.01',
  clock: 'M24 7a17 17 0 1 0 0 34 17 17 0 0 0 0-34zM24 15v10l7 4',
  swipe: 'M24 7v34M15 16l9-9 9 9M15 32l9 9 9-9',
  heart: 'M24 40S7 30 7 18a9 9 0 0 1 17-4 9 9 0 0 1 17 4c0 12-17 22-17 22z',
  slider: 'M5 24h12M29 24h14M23 18a6 6 0 1 0 0 12 6 6 0 0 0 0-12z',
  layers: 'M24 6l18 9-18 9-18-9zM6 24l18 9 18-9M6 33l18 9 18-9',
}

/**
 * The order of the steps decides the file names: the third step of `/card/guide` becomes
 * `/card/guide3.png`. Inserting a step renumbers the ones after it.
 */
const guides: Guide[] = [
  {
    path: '/guide/index',
    tint: ['#fff0f4', '#ff83a8', '#f0648e'],
    steps: [
      [icons.subjects, '选好考试科目', '点左上角的科目名称', '题库、课程和资料随之更换'],
      [icons.calendar, '每天来签到', '连续签到，积分越领越多', '积分可以兑换，也能抵扣现金'],
      [icons.paper, '每日一练', '每天10道题，几分钟就做完', '打卡日历记下你的坚持'],
      [icons.bulb, '精选考点', '老师整理的高频考点', '排队、坐车时也能看几条'],
      [icons.gift, '免费专区', '课程、会员和资料', '限时免费领取'],
      [icons.wrong, '错题笔记', '做错的题自动收好', '考前再过一遍，心里有底'],
    ],
  },
  {
    path: '/card/guide',
    tint: ['#fff8e4', '#d9ac74', '#b98748'],
    steps: [
      [icons.crown, '欢迎来到会员中心', '当前等级和有效期', '都在页面顶部'],
      [icons.video, 'VIP视频', '会员课程随时开讲', '从上次停下的地方接着学'],
      [icons.list, 'VIP题库', '会员题库题题有解析', '做题记录自动保存'],
      [icons.clock, '在线模考', '每月一次，全真计时', '看看自己排在第几名'],
      [icons.chat, '专属辅导', '老师1对1解答', '还有会员答疑群'],
      [icons.tag, '会员优惠', '优选商品会员价', '开通后立刻生效'],
    ],
  },
  {
    path: '/guide/video',
    tint: ['#eef5ff', '#76adff', '#4d88ea'],
    steps: [
      [icons.swipe, '上下滑动', '上滑看下一个短视频', '下滑回到上一个'],
      [icons.heart, '点赞和收藏', '喜欢就点亮爱心', '收藏的视频在右上角查看'],
      [icons.chat, '一起讨论', '没听懂就在评论里问', '老师和同学都会回答'],
      [icons.slider, '拖动进度', '按住底部的进度条', '直接跳到想听的地方'],
      [icons.layers, '合集连着看', '同一个考点的视频', '都收在一个合集里'],
    ],
  },
]

function draw({ tint: [light, full, deep], steps }: Guide, step: number): string {
  // `step` counts from 0 and must be an index of `steps`; otherwise there is nothing to
  // destructure and this throws.
  const [icon, title, first, second] = steps[step]!
  const left = 375 - (steps.length * 28 + 24) / 2
  const dots = steps.map((_, i) => {
    // Dots are 16 wide with gaps of 12, hence 28 apart. The current one is 24 wider, so those
    // after it move right by 24. With six steps `left` is 279; at `step` 2 the current dot covers
    // 335 to 375 and the next starts at 387.
    const x = left + i * 28 + (i > step ? 24 : 0)
    return `<rect x="${x}" y="936" width="${i === step ? 40 : 16}" height="16" rx="8" fill="${i === step ? full : '#e6e6e6'}"/>`
  })
  // The card is drawn first for its shadow, then painted again inside a clip path, because the two
  // pale circles reach beyond its edges. Outside the card and its shadow the picture stays
  // transparent.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="750" height="1334" viewBox="0 0 750 1334">
<defs>
<linearGradient id="full" x2="1" y2="1"><stop stop-color="${full}"/><stop offset="1" stop-color="${deep}"/></linearGradient>
<filter id="shadow" x="-20%" y="-20%" width="140%" height="150%"><feDropShadow dy="16" stdDeviation="24" flood-color="${deep}" flood-opacity=".22"/></filter>
<clipPath id="card"><rect x="75" y="230" width="600" height="890" rx="44"/></clipPath>
</defs>
<rect x="75" y="230" width="600" height="890" rx="44" fill="#fff" filter="url(#shadow)"/>
<g clip-path="url(#card)">
<rect x="75" y="230" width="600" height="440" fill="${light}"/>
<circle cx="130" cy="290" r="120" fill="${full}" opacity=".12"/>
<circle cx="640" cy="640" r="150" fill="${full}" opacity=".12"/>
<rect x="75" y="670" width="600" height="450" fill="#fff"/>
</g>
<rect x="262" y="330" width="226" height="226" rx="52" fill="${full}" opacity=".25" transform="rotate(-12 375 443)"/>
<rect x="262" y="330" width="226" height="226" rx="52" fill="#fff" filter="url(#shadow)"/>
<path transform="translate(303 371) scale(3)" d="${icon}" fill="${light}" stroke="url(#full)" stroke-width="3" stroke-linecap="round" stroke-linejoin="round"/>
<path d="M196 398c2 14 8 20 22 22-14 2-20 8-22 22-2-14-8-20-22-22 14-2 20-8 22-22zM556 344c1.5 10 6 14.5 16 16-10 1.5-14.5 6-16 16-1.5-10-6-14.5-16-16 10-1.5 14.5-6 16-16z" fill="${full}" opacity=".6"/>
<g font-family="PingFang SC,Noto Sans CJK SC,sans-serif" text-anchor="middle">
<text x="375" y="758" font-size="46" font-weight="600" fill="#2d2d2d">${title}</text>
<text x="375" y="828" font-size="30" fill="#777">${first}</text>
<text x="375" y="876" font-size="30" fill="#777">${second}</text>
${dots.join('')}
<rect x="195" y="990" width="360" height="88" rx="44" fill="url(#full)"/>
<text x="375" y="1045" font-size="32" font-weight="600" fill="#fff">${step === steps.length - 1 ? '我知道了' : '下一步'}</text>
</g></svg>`
}

/** The pictures of the three first-run guides, one for each step, with their paths. */
export const guidePictures = guides.flatMap(guide =>
  guide.steps.map((_, step) => ({ path: `${guide.path}${step + 1}.png`, svg: draw(guide, step) })),
)
