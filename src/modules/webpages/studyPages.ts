import type { buildUrl } from '@/runtime/url'
import { openWeb } from './webpages'

// These functions open pages that many other pages link to. The phone app shows them as web pages in a frame.

/** Opens the page with today's practice questions or, if `query` has a `date`, with those of that day. */
export const openPractice = (query: Parameters<typeof buildUrl>[1] = {}) =>
  openWeb('pages/practice/practice', query, ['avatar'])

/**
 * Opens the page with the questions that the user has answered wrongly (`type` 0), written notes on (1) or starred (2).
 */
export const openRecords = (type: number) => openWeb('pages/record/record', { type }, ['avatar'])

export const openMockHub = () => openWeb('pages/examination_mock/examination_mock', {}, ['avatar'])
