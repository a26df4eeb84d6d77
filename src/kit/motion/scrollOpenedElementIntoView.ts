import { isTextField } from '../page/focus.ts'
import { getScrollBehavior } from './timing.ts'

/**
 * Selector for panels and dialogs. An element is only scrolled into view if it opens in the same
 * panel or dialog as the clicked control.
 */
const SURFACES = '[data-panel-workspace], dialog'

/**
 * Scrolls an element that the user has just opened into view after its animation. The clicked
 * control stays visible. Use `ref={scrollOpenedElementIntoView}` for elements that are only mounted when
 * they open.
 */
export function scrollOpenedElementIntoView(openedElement: Element | null): void {
  if (openedElement) void scrollIntoViewAfterAnimations(openedElement)
}

/**
 * Like `scrollOpenedElementIntoView`, for the details below a record in a list. Doesn't scroll if the list
 * loads with records that are already open.
 */
export function scrollDetailsIntoViewIfFocusNearby(detailsElement: Element | null): void {
  if (detailsElement?.parentElement?.contains(document.activeElement))
    scrollOpenedElementIntoView(detailsElement)
}

async function scrollIntoViewAfterAnimations(part: Element): Promise<void> {
  await Promise.allSettled(part.getAnimations?.().map(({ finished }) => finished) ?? [])
  const clickedControl = document.activeElement
  if (!clickedControl || !part.closest(SURFACES)?.contains(clickedControl)) return
  // If the user is typing elsewhere, the element has opened automatically, so don't scroll.
  if (isTextField(clickedControl) && !part.contains(clickedControl)) return
  const { top, bottom } = part.getBoundingClientRect()
  const { top: from } = clickedControl.getBoundingClientRect()
  const scroller = findScrollableAncestor(part)
  const isTooTall = from <= top && bottom - from > scroller.clientHeight
  // Don't scroll if the control is outside of this scroll area, or if the user has focused
  // something else in the meantime.
  if (isTooTall && !scroller.contains(clickedControl)) return
  const [target, block] = isTooTall
    ? [clickedControl, 'start' as const]
    : [part, 'nearest' as const]
  target.scrollIntoView({ block, behavior: getScrollBehavior() })
}

function findScrollableAncestor({ parentElement: parent }: Element): Element {
  if (!parent) return document.documentElement
  const isScrollable =
    parent.scrollHeight > parent.clientHeight && getComputedStyle(parent).overflowY !== 'visible'
  return isScrollable ? parent : findScrollableAncestor(parent)
}
