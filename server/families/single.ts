import { answer, success } from '../respond'

/** The app reports a visit to the campaign's page here. */
answer('single/women', () => success())
