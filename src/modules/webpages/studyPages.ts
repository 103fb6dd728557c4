import type { buildUrl } from '@/runtime/url'
import { openWeb } from './webpages'

// Pages that many others lead to, and that the app shows as web pages.

/** Today's practice, or another day's. */
export const openPractice = (query: Parameters<typeof buildUrl>[1] = {}) =>
  openWeb('pages/practice/practice', query, ['avatar'])

/** 0: the wrong questions, 1: notes, 2: stars. */
export const openRecords = (type: number) => openWeb('pages/record/record', { type }, ['avatar'])

export const openMockHub = () => openWeb('pages/examination_mock/examination_mock', {}, ['avatar'])
