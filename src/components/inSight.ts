import type { Directive } from 'vue'

/**
 * For the entries of a row that can be swiped: the entry whose value becomes true is scrolled to the middle of the row.
 */
export const vInSight: Directive<HTMLElement, boolean> = (entry, { value, oldValue }) => {
  if (!value || oldValue) return
  const row = entry.parentElement!
  const [{ left, width }, around] = [entry.getBoundingClientRect(), row.getBoundingClientRect()]
  row.scrollLeft += left + width / 2 - (around.left + around.width / 2)
}
