import { answer, success } from '../answers'

/** Counts the visits of a campaign's page. */
answer('single/women', () => success())
