// What the oldest web views lack; the README names them. The compiler knows of nothing newer. Workers load this, too.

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

// Without it, `:inert="false"` would leave the attribute there. What it does is up to the styles.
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
