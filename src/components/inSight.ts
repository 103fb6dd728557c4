import type { Directive } from 'vue'

/** On the entries of a row that can be swiped: the one that it is true of comes to the row's middle. */
export const vInSight: Directive<HTMLElement, boolean> = (entry, { value, oldValue }) => {
  if (!value || oldValue) return
  const row = entry.parentElement!
  const [{ left, width }, around] = [entry.getBoundingClientRect(), row.getBoundingClientRect()]
  row.scrollLeft += left + width / 2 - (around.left + around.width / 2)
}
