import { expect, test } from 'vitest'
import { settings } from '@/config/settings'
import { pictureAddress } from './pictures'

test('a path leads to the server’s pictures, a whole address where it says', () => {
  expect(['/a.png', 'https://b.example/c.png'].map(pictureAddress)).toEqual([
    `${settings.imageHost}/a.png`,
    'https://b.example/c.png',
  ])
})
