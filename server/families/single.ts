import { answer, success } from '../respond'

/** The app reports here that a user has opened the campaign's page. This sample server doesn't count the visits. */
answer('single/women', () => success())
