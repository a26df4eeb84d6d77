/** A `pointerdown` event, either native or from React. */
interface PointerDownEvent {
  button: number
  pointerId: number
  currentTarget: HTMLElement
  preventDefault(): void
}

/**
 * Starts dragging an edge, for example to resize a panel. Tracks the pointer until it is released,
 * even over embedded pages and outside the window. Returns false if `event` doesn't start a drag.
 * With `onCancel`, Escape cancels the drag.
 */
export function startResizeDrag(
  event: PointerDownEvent,
  onMove: (clientX: number) => void,
  onEnd: () => void,
  onCancel?: () => void,
): boolean {
  if (event.button !== 0) return false
  event.preventDefault()
  const edge = event.currentTarget
  const drag = new AbortController()
  const { signal } = drag
  const endDrag = () => {
    drag.abort()
    onEnd()
  }
  const cancelDrag = () => {
    drag.abort()
    edge.releasePointerCapture(event.pointerId)
    onCancel?.()
  }
  if (onCancel) {
    edge.addEventListener('pointercancel', cancelDrag, { signal })
    // Handle Escape in the capture phase, before it closes the panel that is being resized.
    window.addEventListener(
      'keydown',
      (key) => {
        if (consumeEscapeKey(key)) cancelDrag()
      },
      { signal, capture: true },
    )
  }
  edge.setPointerCapture(event.pointerId)
  edge.addEventListener('pointermove', ({ clientX }) => onMove(clientX), { signal })
  edge.addEventListener('lostpointercapture', endDrag, { signal })
  // Also listen on the window, because an edge that is removed during the drag gets no more events.
  window.addEventListener('pointerup', endDrag, { signal })
  window.addEventListener('blur', endDrag, { signal })
  return true
}

function consumeEscapeKey(event: KeyboardEvent): boolean {
  if (event.key !== 'Escape') return false
  event.preventDefault()
  event.stopPropagation()
  return true
}
