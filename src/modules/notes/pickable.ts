/**
 * Attributes that turn the text of a note or reply into a button: a tap or a long press calls `onChoose` with the note
 * or reply. Without `onChoose`, the text stays plain text.
 */
export const pickable = <Item>(item: Item, onChoose?: (item: Item) => void) =>
  onChoose && {
    role: 'button',
    tabindex: 0,
    onClick: () => onChoose(item),
    onContextmenu(event: Event) {
      event.preventDefault()
      onChoose(item)
    },
  }
