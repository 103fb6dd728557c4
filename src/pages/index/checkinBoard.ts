/*
 * Describes the check-in poster as data and draws nothing itself: a board of 622 by 958 with a
 * list of rectangles, images and texts. The fixed pieces are listed from the background to the
 * labels, and the user's figures come last, taken from `info`. Positions are plain numbers on the
 * board, so a label and its figure have to be moved together.
 */
import type { PosterBoard, PosterView } from '@/components/poster/drawPoster'
import { defaultFace } from '@/modules/people/face'
import { today } from '@/utils/clock'
import type { DailyInfo } from './useDaily'

/**
 * `more` is spread last, so besides adding css like a width it can also replace the position, size
 * or colour.
 */
const text = (
  content: string,
  left: number,
  top: number,
  fontSize: number,
  color: string,
  more = {},
): PosterView => ({ type: 'text', text: content, css: { left, top, fontSize, color, ...more } })

/** Says what is drawn on the check-in poster. Without `info`, the user's figures are left out. */
export function checkinBoard(info?: DailyInfo, nickname = ''): PosterBoard {
  const day = today()
  // `getMonth` counts from 0, so 4 March 2024 needs 2 + 1 to give 2024年3月4日.
  const date = `${day.getFullYear()}年${day.getMonth() + 1}月${day.getDate()}日`
  // A streak of 1000 days or more gets font size 18 instead of 20, as its text is a digit longer.
  // The totals stand 40 below their labels, at 760 and 720.
  const figures: PosterView[] = info
    ? [
        text(`已连续签到${info.continua_day}天`, 430, 612, info.continua_day > 999 ? 18 : 20, '#FCEFCA'),
        text(`${info.done_day}天`, 70, 760, 30, '#5E8BFF'),
        text(`${info.done_num}题`, 270, 760, 30, '#5E8BFF'),
        text(`${info.correct_rate}%`, 470, 760, 30, '#5E8BFF'),
        { type: 'image', src: info.wx_code, css: { left: 520, top: 850, width: 88, height: 88 } },
      ]
    : []
  return {
    width: 622,
    height: 958,
    background: '#F6F7FB',
    views: [
      { type: 'view', css: { top: 756, width: 622, height: 208, background: '#F2F2F2' } },
      { type: 'image', src: info?.back_img ?? '', css: { width: 622, height: 756 } },
      {
        type: 'view',
        css: {
          left: 32,
          top: 600,
          width: 558,
          height: 220,
          radius: 24,
          background: '#fff',
          shadow: { top: 20, blur: 48, color: 'rgba(0,0,0,.05)' },
        },
      },
      {
        type: 'image',
        src: defaultFace,
        css: { left: 60, top: 630, width: 80, height: 80, radius: 40 },
      },
      // A longer name is cut at this width, so that it doesn't run into the dark tag beside it.
      text(nickname, 164, 630, 28, '#333', { width: 214 }),
      text(date, 164, 670, 24, '#828282'),
      {
        type: 'view',
        css: { left: 390, top: 600, width: 200, height: 52, radius: [0, 24, 0, 48], background: '#4F4F4F' },
      },
      text('累计练习:', 60, 720, 24, '#828282'),
      text('累计做题:', 260, 720, 24, '#828282'),
      text('正确率:', 480, 720, 24, '#828282'),
      text('岚川教育·每日一练', 40, 850, 32, '#333333', { fontWeight: 'bold' }),
      text('扫码加入岚川医考大家庭 我们一起学习吧!', 40, 910, 24, '#828282'),
      ...figures,
    ],
  }
}
