// Adds functions and properties that the oldest supported web views lack. The README names these web views. The
// compiler reports functions of JavaScript that are too new for them, but not those of the browser, nor any in
// libraries. Workers, which have no HTML elements, load this file, too.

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

// Older web views have no property `inert`. Without it, Vue would turn `:inert="false"` into an attribute, and base.css
// stops taps on every element that has this attribute, whatever its value.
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
