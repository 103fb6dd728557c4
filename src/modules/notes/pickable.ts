/** Makes a text a button: a tap or a long press picks what it belongs to. Without a listener it stays a text. */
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
