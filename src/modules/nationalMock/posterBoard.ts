import type { PosterBoard, PosterView } from '@/components/poster/drawPoster'
import { defaultFace } from '@/modules/people/face'

/** What a score poster shows. */
export interface ScoreRecord {
  /** The picture behind everything else. */
  poster: string
  avatar: string
  title: string
  /** The candidate's name. */
  username: string
  /** The subject of the exam. */
  name: string
  score: number
  er_code: string
}

/** If a value is missing, its line on the poster stays empty instead of showing the word "undefined". */
const textOf = (value: unknown) => String(value ?? '')

/** Describes the score poster for a page of this size in px. Texts are centred as if all letters had the same width. */
export function posterBoard(info: ScoreRecord, width: number, height: number): PosterBoard {
  const line = height / 15
  const unit = width / 375
  const score = textOf(info.score)
  const scoreLeft = (width - 35 * score.length) / 2

  const text = (
    content: string,
    left: number,
    baseline: number,
    fontSize: number,
    color: string,
  ): PosterView => ({
    type: 'text',
    text: content,
    css: { left, baseline, fontSize, color },
  })
  const centred = (content: string, letterWidth: number, baseline: number, fontSize: number, color: string) =>
    text(content, (width - letterWidth * [...content].length) / 2, baseline, fontSize, color)
  const image = (
    src: string,
    left: number,
    top: number,
    width: number,
    height: number,
    radius = 0,
  ): Extract<PosterView, { type: 'image' }> => ({
    type: 'image',
    src,
    css: { left, top, width, height, radius, stretched: true },
  })

  return {
    width,
    height,
    background: '#fff',
    views: [
      image(info.poster, 0, 0, width, height),
      { ...image(info.avatar, width / 2 - 20, 4 * line - 20, 40, 40, 20), instead: defaultFace },
      centred(textOf(info.title), 17, 3 * line, 18, '#c59760'),
      centred(textOf(info.username), 13, 5 * line, 13, '#333'),
      centred(textOf(info.name), 13, 5.7 * line, 13, '#333'),
      text(score, scoreLeft, 8 * line, 60, '#c59760'),
      text('分', scoreLeft + 40 * score.length, 8 * line, 20, '#c59760'),
      image(info.er_code, 70 * unit, 11.6 * line, 60 * unit, 60 * unit),
    ],
  }
}
