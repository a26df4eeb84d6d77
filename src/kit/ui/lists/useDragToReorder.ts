import { useState, type DragEvent } from 'react'
import './drag-order.css'

/**
 * Lets users drag an entry of a list to another position:
 * `const drag = useDragToReorder(tasks, moveTask)`, then `<Row {...drag(task)} />`. Also offer
 * buttons that move an entry, because dragging doesn't work by touch or keyboard.
 */
export function useDragToReorder<Item extends { id: number | string }>(
  items: readonly Item[],
  onMoveItem: (item: Item, index: number) => void,
) {
  const [drag, setDrag] = useState<{ id: Item['id']; over: Item['id'] } | null>(null)
  const handleDragOver = (event: DragEvent, id: Item['id']) => {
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
      // Some browsers only start a drag if it has data, so set an empty text.
      event.dataTransfer.setData('text/plain', '')
      setDrag({ id, over: id })
    },
    // Handle `dragenter`, too: in Safari, nothing is dropped if the user releases the entry before
    // the first `dragover`.
    onDragEnter: (event: DragEvent) => handleDragOver(event, id),
    onDragOver: (event: DragEvent) => handleDragOver(event, id),
    onDrop() {
      // Look up the dragged item by its ID, because the list may have changed since the drag
      // started.
      const item = items.find((other) => other.id === drag?.id)
      const index = items.findIndex((other) => other.id === id)
      if (item && item.id !== id) onMoveItem(item, index)
    },
    onDragEnd: () => setDrag(null),
  })
}
