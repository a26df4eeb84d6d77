/** A pointer-down event, the browser's own or React's. */
interface Press {
  button: number
  pointerId: number
  currentTarget: HTMLElement
  preventDefault(): void
}

/**
 * Follows the pointer from a press on an edge until it is let go, also over embedded pages and
 * outside the window; false for a press that drags nothing. With `onCancel`, Escape takes it back.
 */
export function dragEdge(
  event: Press,
  onMove: (clientX: number) => void,
  onEnd: () => void,
  onCancel?: () => void,
): boolean {
  if (event.button !== 0) return false
  event.preventDefault()
  const edge = event.currentTarget
  const drag = new AbortController()
  const { signal } = drag
  const end = () => {
    drag.abort()
    onEnd()
  }
  const cancel = () => {
    drag.abort()
    edge.releasePointerCapture(event.pointerId)
    onCancel?.()
  }
  if (onCancel) {
    edge.addEventListener('pointercancel', cancel, { signal })
    // Before the panel around it closes.
    window.addEventListener('keydown', (key) => isEscape(key) && cancel(), {
      signal,
      capture: true,
    })
  }
  edge.setPointerCapture(event.pointerId)
  edge.addEventListener('pointermove', ({ clientX }) => onMove(clientX), { signal })
  edge.addEventListener('lostpointercapture', end, { signal })
  // The edge may be gone by then.
  window.addEventListener('pointerup', end, { signal })
  window.addEventListener('blur', end, { signal })
  return true
}

function isEscape(event: KeyboardEvent): boolean {
  if (event.key !== 'Escape') return false
  event.preventDefault()
  event.stopPropagation()
  return true
}
