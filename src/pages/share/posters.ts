import type { PosterBoard, PosterView } from '@/components/poster/drawPoster'
import { settings } from '@/config/settings'
import { defaultFace } from '@/modules/people/face'
import { loadCode } from '@/runtime/code'
import { buildUrl } from '@/runtime/url'

/** The user's data for two posters: one invites friends, the other shows the title that the user has earned. */
export interface PosterInfo {
  mid: number
  nickname: string
  mobile: string
  /** The background picture of the invitation poster. */
  poster: string
  /** The title that the user has earned by inviting friends. Empty: none yet. */
  achieve_name?: string
  achieve_poster?: string
  achieve_color?: string
}

export const inviteRoute = (mid: number | undefined) => buildUrl('pages/share/share2', { invite_id: mid })

/** Draws the QR code for the posters. It opens the invitation page (`inviteRoute`) in a browser, without the app. */
async function qrPicture(mid: number | undefined): Promise<string> {
  const { default: codes } = await loadCode(() => import('qrcode'))
  return codes.toDataURL(`${settings.webUrl}/#/${inviteRoute(mid)}`, {
    errorCorrectionLevel: 'L',
    margin: 2,
    scale: 8,
  })
}

const text = (content: unknown, left: number, top: number, fontSize: number, css = {}): PosterView => ({
  type: 'text',
  text: String(content ?? ''),
  css: { left, top, fontSize, color: '#333', ...css },
})

const image = (src: string | undefined, left: number, top: number, width: number, css = {}): PosterView => ({
  type: 'image',
  src: src ?? '',
  css: { left, top, width, ...css },
})

/** A badge with the title that the user has earned (`name`). A long title gets smaller letters, so that it fits. */
const badge = (name: string, left: number, top: number, color: string): PosterView[] => [
  { type: 'view', css: { left, top, width: 132, height: 40, radius: 20, background: '#fff1dc' } },
  text(name, left + 16, top + 8, Math.min(24, 104 / [...name].length), { color, fontWeight: 'bold' }),
]

const nameOf = ({ achieve_name }: Partial<PosterInfo>) => String(achieve_name ?? '')

export async function invitationBoard(info: Partial<PosterInfo>): Promise<PosterBoard> {
  const name = nameOf(info)
  return {
    width: 686,
    height: 1026,
    background: '#F6F7FB',
    views: [
      { type: 'view', css: { width: 686, height: 1026, background: '#F2F2F2' } },
      image(info.poster, 0, 0, 686),
      image(defaultFace, 32, 40, 60, { height: 60, radius: 30 }),
      text(info.nickname, 100, 40, 24, { fontWeight: 'bold', width: 420 }),
      text(info.mobile, 100, 74, 20),
      ...(name
        ? [...badge(name, 534, 30, '#F15A57'), text('邀请成就', 556, 76, 20, { fontWeight: 'bold' })]
        : []),
      image(await qrPicture(info.mid), 550, 886, 100, { height: 100 }),
    ],
  }
}

export async function achievementBoard(info: Partial<PosterInfo>): Promise<PosterBoard> {
  const { achieve_color } = info
  return {
    width: 686,
    height: 1030,
    background: '#F6F7FB',
    views: [
      { type: 'view', css: { width: 686, height: 1020, background: '#F2F2F2' } },
      image(info.achieve_poster, 0, 0, 686),
      {
        type: 'view',
        css: {
          left: 48,
          top: 720,
          width: 590,
          height: 112,
          radius: 32,
          border: { width: 2, color: '#fff' },
          background: achieve_color || '#9F56F1',
        },
      },
      image(defaultFace, 76, 734, 80, { height: 80, radius: 40, border: { width: 2, color: '#fff' } }),
      text(info.nickname, 170, 736, 28, { color: '#fff', width: 300 }),
      text(info.mobile, 170, 782, 24, { color: '#fff' }),
      ...badge(nameOf(info), 484, 754, achieve_color || '#AF58F3'),
      image(await qrPicture(info.mid), 550, 900, 100, { height: 100 }),
    ],
  }
}
