/*
 * Compares routes with page files, and pins a sample of API paths on two servers, including paths
 * that end in a space.
 */
import { expect, test } from 'vitest'
import { routes } from '../config/routes'
import { pageFiles } from '../pageFiles'
import { apis } from './endpoints'
import { secondApis } from './secondEndpoints'

test('each route has a page file, and each page file a route', () => {
  expect(routes.map(({ route }) => `./${route}.vue`).sort()).toEqual(Object.keys(pageFiles).sort())
})

test.each([
  ['nurse_index', 'act/nurse/index', 'story/index'],
  ['talkComment', 'talk/exam_comment', 'talk/comment'],
  ['talkLikeAction', 'talk/like_action', 'talk/like_action'],
  ['courseBinding', 'course/binding', '/course/binding'],
  ['actindex811', 'activity/august ', 'activity/august '],
] as const)('%s has its path on each server', (name, main, second) => {
  expect(apis[name]).toBe(main)
  expect(secondApis[name]).toBe(second)
})

test('paths keep the space at their end, and only the paths listed here have two names', () => {
  // The space must survive, because `send` encodes it as `%20`: without it, the request would go
  // to a different address.
  expect(apis.video_definition).toBe('video/definition ')
  expect(apis.achievement_buy_status).toBe('act/achievement/buy_status ')
  const paths = Object.values(apis).filter(path => path && /^[a-z]+\//.test(path))
  // Keeps a path once for every name after its first, so a path with three names would appear
  // twice here and fail the test.
  const doubled = paths.filter((path, at) => paths.indexOf(path) < at)
  expect(doubled.sort()).toEqual([
    'act/eleven/index',
    'act/twelve/index',
    'act/year/index',
    'card/index',
    'every/level',
    'home/center',
    'home/material',
    'invite/index',
    'invite/receive_action',
    'study/index',
  ])
})
