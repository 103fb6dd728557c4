import { expect, test } from 'vitest'
import { back, push } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'

test('a subject chosen while the old one is on its way again stays', async () => {
  const late: (() => void)[] = []
  let slow = false
  const subjects = [
    { id: 1, title: '护士资格' },
    { id: 2, title: '主管护师' },
  ]
  const { tap, find, settle } = await openPage('/pages/members/members', {
    answers: {
      'card/index': { info: { vip_level: 1, guide_status: 1 } },
      'base/basic': async () => {
        if (slow) await new Promise<void>(arrive => late.push(arrive))
        return { info: subjects[0], lists: subjects }
      },
      'index/basic_action': null,
      'card/problem': { lists: [] },
    },
  })
  slow = true
  push('/pages/tabbar/member/commonProblem')
  await settle()
  back()
  await settle()
  await tap('护士资格')
  await tap('主管护师')
  await tap('.van-picker__confirm')
  late[0]!()
  await settle()
  expect(find('.bar button')?.textContent).toBe('主管护师')
})
