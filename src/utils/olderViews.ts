// What the oldest web views lack; the README names them. The compiler knows of nothing newer.

if (!Array.prototype.at)
  Object.defineProperty(Array.prototype, 'at', {
    configurable: true,
    writable: true,
    value(this: unknown[], place: number) {
      return this[place < 0 ? this.length + place : place]
    },
  })
