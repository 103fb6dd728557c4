/*
 * Checks both cases of `pictureAddress`. The expected host comes from the settings, so it may
 * change there freely.
 */
import { expect, test } from 'vitest'
import { settings } from '@/config/settings'
import { pictureAddress } from './pictures'

test('a picture’s path gets the server’s address in front, a whole address stays as it is', () => {
  expect(['/a.png', 'https://b.example/c.png'].map(pictureAddress)).toEqual([
    `${settings.imageHost}/a.png`,
    'https://b.example/c.png',
  ])
})
