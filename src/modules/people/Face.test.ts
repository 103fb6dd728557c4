/*
 * Mounts `Face` once and changes its person to see when the default picture replaces the given
 * one.
 */
import { expect, test } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import Face from './Face.vue'
import { defaultFace } from './face'

test('a person whose picture is missing or can’t be loaded gets the default picture', async () => {
  const person = ref<{ avatar?: string | null }>()
  const root = document.createElement('div')
  // Reading `person.value` inside `render` updates the same `Face` instead of creating a new one,
  // so a remembered loading error is put to the test.
  const app = createApp({ render: () => h(Face, { of: person.value }) })
  app.mount(root)
  const shown = async (avatar?: string | null) => {
    person.value = { avatar }
    await nextTick()
    return root.querySelector('img')!.getAttribute('src')
  }
  expect([await shown(), await shown(null), await shown('')]).toEqual(Array(3).fill(defaultFace))
  expect(await shown('/gone.png')).toBe('/gone.png')
  root.querySelector('img')!.dispatchEvent(new Event('error'))
  // The failed address stays replaced even when a new object brings it again.
  expect(await shown('/gone.png')).toBe(defaultFace)
  expect(await shown('/a.png'), 'the next one').toBe('/a.png')
  app.unmount()
})
