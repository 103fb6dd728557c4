// Adds what the oldest supported web views lack (the README names them). The compiler reports the use of anything
// newer. Workers load this file, too.

const typedArray = Object.getPrototypeOf(Uint8Array)
for (const { prototype } of [Array, String, typedArray])
  if (!prototype.at)
    Object.defineProperty(prototype, 'at', {
      configurable: true,
      writable: true,
      value(this: ArrayLike<unknown>, place: number) {
        return this[place < 0 ? this.length + place : place]
      },
    })

// Without this, `:inert="false"` would leave the attribute on the element. The effect of `inert` comes from base.css.
const element = globalThis.HTMLElement?.prototype
if (element && !('inert' in element))
  Object.defineProperty(element, 'inert', {
    configurable: true,
    get(this: HTMLElement) {
      return this.hasAttribute('inert')
    },
    set(this: HTMLElement, isInert: boolean) {
      this.toggleAttribute('inert', isInert)
    },
  })
