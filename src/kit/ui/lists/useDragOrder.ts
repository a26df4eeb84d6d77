import { useState, type DragEvent } from 'react'
import './drag-order.css'

/**
 * Lets the entries of one list be dragged to another's place: `<Row {...drag(task)} />`. Offer
 * buttons for the same: a finger or a keyboard can't drag.
 */
export function useDragOrder<Item extends { id: number | string }>(
  items: readonly Item[],
  moveTo: (item: Item, index: number) => void,
) {
  const [drag, setDrag] = useState<{ id: Item['id']; over: Item['id'] } | null>(null)
  const accept = (event: DragEvent, id: Item['id']) => {
    if (!drag) return
    event.preventDefault()
    if (drag.over !== id) setDrag({ ...drag, over: id })
  }

  return ({ id }: Item) => ({
    draggable: true,
    'data-qv-dragged': drag?.id === id || undefined,
    'data-qv-drop-here': (drag?.over === id && drag.id !== id) || undefined,
    onDragStart(event: DragEvent) {
      event.dataTransfer.effectAllowed = 'move'
      // Some browsers drag nothing that carries no data.
      event.dataTransfer.setData('text/plain', '')
      setDrag({ id, over: id })
    },
    // Safari drops nothing where a hand lets go before the first `dragover`.
    onDragEnter: (event: DragEvent) => accept(event, id),
    onDragOver: (event: DragEvent) => accept(event, id),
    onDrop() {
      // The list may have changed since the drag began.
      const item = items.find((other) => other.id === drag?.id)
      const index = items.findIndex((other) => other.id === id)
      if (item && item.id !== id) moveTo(item, index)
    },
    onDragEnd: () => setDrag(null),
  })
}
