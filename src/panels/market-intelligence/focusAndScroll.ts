import { getScrollBehavior } from '../../kit/motion/index.ts'
import { isFocusLostOrOnFallback } from '../../kit/ui/index.ts'

/**
 * Moves the focus to content that has just opened, unless the user is already working outside the
 * panel.
 */
export function moveFocusIfInPanelOrLost(target: HTMLElement | null | undefined): void {
  const isFocusInPanel = target?.closest('.qv-panel')?.contains(document.activeElement)
  if (target && (isFocusInPanel || isFocusLostOrOnFallback())) target.focus({ preventScroll: true })
}

/** Scrolls to the search results if they start in the lower third of the window. */
export function scrollToResultsIfBarelyVisible(resultsHeader: HTMLElement | null): void {
  if (resultsHeader && resultsHeader.getBoundingClientRect().top > (window.innerHeight * 2) / 3)
    resultsHeader.scrollIntoView({ block: 'start', behavior: getScrollBehavior() })
}
