/*
 * Plays a user on the page of a question set and checks deletions through `useBatch`, by a swipe
 * or for several chosen questions. `open` also plays the server: both of its answers work on
 * `rows`, so a list requested after a deletion lacks the deleted questions. The tests compare the
 * page's text with the requests that were sent.
 */
import { beforeAll, expect, test } from 'vitest'
import { openPage, type SentRequest } from '../../../tests/openPage'

// Loads the page's code before the tests. On a busy machine, this can take longer than a single test may last.
beforeAll(() => import('@/pages/answerQuestion/groupDetails.vue'), 60_000)

/**
 * Opens a set of four questions. The server refuses the first `refusals` deletions. With `lost`, the server deletes the
 * questions, but its answer never arrives.
 */
async function open({ refusals = 0, lost = false } = {}) {
  let rows = Array.from({ length: 4 }, (_, i) => ({ id: 51 + i, name: `第${i + 1}题`, names: [] }))
  let hold: Promise<void> | undefined
  const page = await openPage('/pages/answerQuestion/groupDetails?id=7', {
    answers: {
      'doubt/compose_info': async ({ fields }: SentRequest) => {
        // Put together before the wait, so a held list shows the rows as they were when it was
        // requested. `exam_num` counts the whole set, but `lists` holds just the matches, so a
        // search leaves the total as it is.
        const answer = {
          type: '1',
          info: { id: 7, name: '易错题', exam_num: String(rows.length) },
          lists: rows.filter(({ name }) => name.includes(fields.keyword ?? '')),
        }
        await hold
        return answer
      },
      'doubt/compose_exam_del': ({ fields }: SentRequest) => {
        // With `refusals` at 1, the first request is refused and the second goes through.
        if (refusals-- > 0) return { code: 0, msg: '请稍后再试' }
        if (!rows.some(({ id }) => fields.ids.includes(id))) return { code: 0, msg: '题目不存在' }
        rows = rows.filter(({ id }) => !fields.ids.includes(id))
        if (lost) return 'offline'
        return { code: 1, msg: '删除成功' }
      },
    },
  })
  /** Holds back the next list until the test calls the returned function. */
  function holdList() {
    let release = () => {}
    hold = new Promise(resolve => {
      release = () => {
        resolve()
        hold = undefined
      }
    })
    return () => {
      release()
      return page.settle()
    }
  }
  return {
    ...page,
    holdList,
    removed: () => page.sent('doubt/compose_exam_del').map(({ fields }) => fields),
    shown: () => page.text().match(/\d+(?=\. 第)/g)?.length,
    figures: () => page.text().match(/共 \d+ 道 \/ 已选 \d+ 道/)?.[0],
    swiped: (row: number) => page.tap(`.van-swipe-cell:nth-of-type(${row}) .actions button`),
  }
}

test('deleted questions disappear at once, and questions chosen while the list reloads stay chosen', async () => {
  const page = await open({ refusals: 1 })
  expect(page.find('易错题')).toBeDefined()
  await page.tap('批量删除')
  await page.tap('删除所选')
  expect([page.toast(), page.find('确定删除所选吗?')]).toEqual(['请选择', undefined])
  await page.tap('[class*=all]')
  expect(page.figures()).toBe('共 4 道 / 已选 4 道')
  expect(page.find('[class*=all]')!.getAttribute('aria-checked')).toBe('true')
  // All four were chosen, so these taps take out 51 and 54 and leave 52 and 53.
  for (const row of ['1. 第1题', '4. 第4题']) await page.tap(row)
  expect(page.figures()).toBe('共 4 道 / 已选 2 道')

  await page.tap('删除所选')
  await page.tap('确定')
  expect([page.toast(), page.figures()], 'refused').toEqual(['请稍后再试', '共 4 道 / 已选 2 道'])
  // Must come before the confirmation, because the reload after the deletion waits for `hold`.
  const newList = page.holdList()
  const confirm = page.find('确定')!
  // The refusal left the prompt open. The second click comes while the first one's request is
  // under way, so it sends nothing: two requests in all, counting the refused one.
  confirm.click()
  confirm.click()
  await page.settle()
  expect(page.removed()).toHaveLength(2)
  expect(page.removed()[1]).toEqual({ id: '7', ids: [52, 53] })
  expect([page.shown(), page.find('退出操作')]).toEqual([2, undefined])

  await page.tap('批量删除')
  // Row 2 is now question 54. It stays chosen when the new list comes, because `useBatch` compares
  // ids, not row objects.
  await page.tap('2. 第4题')
  await newList()
  expect([page.shown(), page.figures()]).toEqual([2, '共 2 道 / 已选 1 道'])
  await page.tap('删除所选')
  await page.tap('确定')
  expect(page.removed()[2]!.ids).toEqual([54])
})

test('a cancelled deletion isn’t sent with the next one, and the total drops when a question is deleted by a swipe', async () => {
  const page = await open()
  await page.swiped(1)
  await page.tap('取消')
  await page.swiped(3)
  await page.tap('确定')
  expect(page.toast()).toBe('删除成功')
  expect(page.removed()).toEqual([{ id: '7', ids: [53] }])
  expect(page.top().presses, 'the question is closed').toBe(0)
  await page.tap('批量删除')
  // After a swipe outside choosing, `remove` returns before it reloads the list, so the total has
  // to fall from 4 to 3 without a new answer.
  expect([page.shown(), page.figures()]).toEqual([3, '共 3 道 / 已选 0 道'])
  for (const target of ['2. 第2题', '退出操作', '批量删除']) await page.tap(target)
  expect(page.figures(), 'a new choice').toBe('共 3 道 / 已选 0 道')
  await page.tap('2. 第2题')
  // Question 52 is chosen, but the search leaves just 54 in the list, so the watcher in `useBatch`
  // drops the choice.
  await page.type('[type=search]', '第4题')
  await page.tap('搜索')
  expect([page.shown(), page.figures()], 'only what is on screen').toEqual([1, '共 3 道 / 已选 0 道'])
})

test('a deleted question disappears even if the server’s answer to the deletion is lost', async () => {
  const page = await open({ lost: true })
  await page.swiped(2)
  await page.tap('确定')
  expect([page.shown(), page.dialog()]).toEqual([3, undefined])
})
