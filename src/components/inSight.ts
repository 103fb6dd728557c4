import type { Directive } from 'vue'

/**
 * For each entry of a row that can be swiped: when the entry's value becomes true, the row scrolls until this entry is
 * in the middle.
 */
export const vInSight: Directive<HTMLElement, boolean> = (entry, { value, oldValue }) => {
  if (!value || oldValue) return
  const row = entry.parentElement!
  const [{ left, width }, around] = [entry.getBoundingClientRect(), row.getBoundingClientRect()]
  row.scrollLeft += left + width / 2 - (around.left + around.width / 2)
}
