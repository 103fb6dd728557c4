import { remembered } from '../respond'
import type { User } from '../users'
import { keepPicture } from './uploads'

export interface Signature {
  url: string
  /**
   * The signature's picture as a data URL. It is part of agreements and receipts. These are SVG pictures, which can't
   * load other files.
   */
  data: string
}

export const scribble =
  '<svg xmlns="http://www.w3.org/2000/svg" width="460" height="260" viewBox="0 0 460 260"><path d="M60 150C90 60 130 60 110 140S70 220 150 130s60-70 50 10 30 40 60-20 50-60 40 10 20 50 50 0 30-40 50-30M80 200c90-20 200-30 320-24" fill="none" stroke="#000" stroke-width="5" stroke-linecap="round"/></svg>'

/** All sample agreements and receipts have this same made-up signature, whoever signed them. */
export const oldSignature: Signature = {
  url: '/files/contract/signature.svg',
  data: `data:image/svg+xml;base64,${Buffer.from(scribble).toString('base64')}`,
}

/** The signature that a user has saved last. Agreements and receipts are signed with it. */
export const signatureOf = (user: User) => remembered<{ saved?: Signature }>(user, 'signature', () => ({}))

export const signatureUrl = (user: User) => signatureOf(user).saved?.url ?? ''

/** Saves a signature that is sent as a data URL. Undefined when the text isn't a picture. */
export function saveSignature(user: User, base64: unknown): Signature | undefined {
  const [data, type, text] =
    String(base64).match(/^data:(image\/(?:png|jpeg|webp));base64,([A-Za-z0-9+/]+=*)$/) ?? []
  if (!data || !type || !text) return undefined
  const saved = { url: keepPicture(new Uint8Array(Buffer.from(text, 'base64')), type), data }
  signatureOf(user).saved = saved
  return saved
}
