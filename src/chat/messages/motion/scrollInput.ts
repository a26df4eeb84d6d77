interface ScrollInputHandlers {
  /**
   * Called when the user starts to scroll up with the mouse wheel, by touch or by keyboard, or clicks
   * the scroll bar.
   */
  onScrollUp: () => void
  /** Called for the keys that scroll to the first message, such as Home. */
  onScrollToFirst: () => void
  /** Called for the keys that scroll to the last message, such as End. */
  onScrollToLast: () => void
}

/** Detects scrolling by the user, before the list has moved. */
export function watchScrollInput(
  list: HTMLElement,
  signal: AbortSignal,
  { onScrollUp, onScrollToFirst, onScrollToLast }: ScrollInputHandlers,
): void {
  const passive = { passive: true, signal }
  const handleWheel = ({ deltaY }: WheelEvent) => {
    if (deltaY < 0) onScrollUp()
  }
  list.addEventListener('wheel', handleWheel, passive)

  let lastTouchY = 0
  const handleTouchStart = ({ touches }: TouchEvent) => {
    lastTouchY = touches[0]?.clientY ?? 0
  }
  const handleTouchMove = ({ touches }: TouchEvent) => {
    const touchY = touches[0]?.clientY ?? lastTouchY
    if (touchY > lastTouchY) onScrollUp()
    lastTouchY = touchY
  }
  list.addEventListener('touchstart', handleTouchStart, passive)
  list.addEventListener('touchmove', handleTouchMove, passive)

  const handleMouseDown = ({ target }: MouseEvent) => {
    // Clicks on the scroll bar have the list itself as their target.
    if (target === list) onScrollUp()
  }
  list.addEventListener('mousedown', handleMouseDown, { signal })

  const handleKeyDown = (event: KeyboardEvent) => {
    if (isInEditableField(event)) return
    const endToScrollTo = getScrollTargetOfKey(event)
    // The browser would scroll to an estimated position, because the messages in between aren't
    // rendered.
    if (endToScrollTo) event.preventDefault()
    if (endToScrollTo === 'first') onScrollToFirst()
    else if (endToScrollTo === 'last') onScrollToLast()
    else if (isScrollUpKey(event)) onScrollUp()
  }
  list.addEventListener('keydown', handleKeyDown, { signal })
}

const EDITABLE_SELECTOR =
  'input, textarea, select, [contenteditable]:not([contenteditable="false"])'
const isInEditableField = ({ target }: KeyboardEvent): boolean =>
  target instanceof Element && target.closest(EDITABLE_SELECTOR) !== null

const isScrollUpKey = ({ key, shiftKey }: KeyboardEvent): boolean =>
  key === 'ArrowUp' ||
  key === 'PageUp' ||
  (key === ' ' && shiftKey) ||
  // Home with another key, such as Ctrl+Home. `getScrollTargetOfKey` handles Home alone.
  key === 'Home'

/**
 * Returns which end of the list a key scrolls to, or null. Home and End scroll there, and so does
 * Command with the up or down arrow. Other combinations select text or are browser shortcuts.
 */
function getScrollTargetOfKey({
  key,
  metaKey,
  ctrlKey,
  altKey,
  shiftKey,
}: KeyboardEvent): 'first' | 'last' | null {
  if (ctrlKey || altKey || shiftKey) return null
  const [firstKey, lastKey] = metaKey ? ['ArrowUp', 'ArrowDown'] : ['Home', 'End']
  if (key === firstKey) return 'first'
  return key === lastKey ? 'last' : null
}
