import { answer, success } from '../respond'

/** Counts the visits of a campaign's page. */
answer('single/women', () => success())
