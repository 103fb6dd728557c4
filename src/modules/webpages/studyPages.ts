import type { buildUrl } from '@/runtime/url'
import { openWeb } from './webpages'

// These functions open pages to which many others link. The app shows them as web pages.

/** Opens today's practice, or that of the `date` in the query. */
export const openPractice = (query: Parameters<typeof buildUrl>[1] = {}) =>
  openWeb('pages/practice/practice', query, ['avatar'])

/** `type` 0: the wrong questions, 1: notes, 2: starred questions. */
export const openRecords = (type: number) => openWeb('pages/record/record', { type }, ['avatar'])

export const openMockHub = () => openWeb('pages/examination_mock/examination_mock', {}, ['avatar'])
