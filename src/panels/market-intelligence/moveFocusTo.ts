import { getScrollBehavior } from '../../kit/motion/index.ts'
import { canMoveFocus } from '../../kit/ui/index.ts'

/**
 * Moves the focus to content that has just opened, unless the user is already working outside the
 * panel.
 */
export function moveFocusTo(target: HTMLElement | null | undefined): void {
  const isFocusInPanel = target?.closest('.qv-panel')?.contains(document.activeElement)
  if (target && (isFocusInPanel || canMoveFocus())) target.focus({ preventScroll: true })
}

/** Scrolls to the search results if they start in the lower third of the window. */
export function scrollToResults(head: HTMLElement | null): void {
  if (head && head.getBoundingClientRect().top > (window.innerHeight * 2) / 3)
    head.scrollIntoView({ block: 'start', behavior: getScrollBehavior() })
}
