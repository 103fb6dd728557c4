import { expect, test } from 'vitest'
import { openPictures } from '@/modules/agreements/openPictures'
import { emptyPages, openPage } from '../../../tests/openPage'
import { picturesIn } from './picturesIn'

const addresses = ['https://pictures/a.png?x=1&y=100%25', '/b#2.png']

test('finds the pictures of a link, however it was joined', async () => {
  const { top, stack } = await openPage('/pages/contract/contract_detail', {
    edition: 'web',
    pages: emptyPages,
  })
  openPictures(...addresses, '')
  expect(picturesIn(top())).toEqual(addresses)
  openPictures('', undefined)
  expect(stack()).toHaveLength(2)

  const joined = async (list: string) => {
    const page = await openPage(`/pages/showimg/showimg?imgs=${list}&current=0`, {
      edition: 'web',
      pages: emptyPages,
    })
    return picturesIn(page.top())
  }
  expect(await joined(JSON.stringify(addresses))).toEqual(addresses)
  expect(await joined(encodeURIComponent(JSON.stringify(addresses)))).toEqual(addresses)
  for (const nonsense of ['', '["/a.png"', '{}', '[null,1]']) expect(await joined(nonsense)).toEqual([])
})
