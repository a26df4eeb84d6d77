import { isTextField } from '../page/focus.ts'
import { getScrollBehavior } from './timing.ts'

/**
 * Selector for panels and dialogs. An element is only scrolled into view if it opens in the same
 * panel or dialog as the clicked control.
 */
const SURFACES = '[data-panel-workspace], dialog'

/**
 * Scrolls an element that the user has just opened into view after its animation. The clicked
 * control stays visible. Use `ref={scrollOpenedElementIntoView}` for elements that are only mounted
 * when they open.
 */
export function scrollOpenedElementIntoView(openedElement: Element | null): void {
  if (openedElement) void scrollIntoViewAfterAnimations(openedElement)
}

/**
 * Like `scrollOpenedElementIntoView`, for the details below a record in a list. Only scrolls if the
 * focus is in the same record. Otherwise, the user hasn't opened the details: they were already
 * open when the list loaded.
 */
export function scrollRecordDetailsIntoView(recordDetails: Element | null): void {
  if (recordDetails?.parentElement?.contains(document.activeElement))
    scrollOpenedElementIntoView(recordDetails)
}

async function scrollIntoViewAfterAnimations(openedElement: Element): Promise<void> {
  await Promise.allSettled(openedElement.getAnimations?.().map(({ finished }) => finished) ?? [])
  const clickedControl = document.activeElement
  if (!clickedControl || !openedElement.closest(SURFACES)?.contains(clickedControl)) return
  // If the user is typing elsewhere, the element has opened automatically, so don't scroll.
  if (isTextField(clickedControl) && !openedElement.contains(clickedControl)) return
  const { top, bottom } = openedElement.getBoundingClientRect()
  const { top: from } = clickedControl.getBoundingClientRect()
  const scroller = findScrollableAncestor(openedElement)
  const isTooTall = from <= top && bottom - from > scroller.clientHeight
  // If the element and the control above it don't fit into the scroll area together, scroll to the
  // control instead. If the focused control isn't in this scroll area, don't scroll in this case.
  if (isTooTall && !scroller.contains(clickedControl)) return
  const [target, block] = isTooTall
    ? [clickedControl, 'start' as const]
    : [openedElement, 'nearest' as const]
  target.scrollIntoView({ block, behavior: getScrollBehavior() })
}

function findScrollableAncestor({ parentElement: parent }: Element): Element {
  if (!parent) return document.documentElement
  const isScrollable =
    parent.scrollHeight > parent.clientHeight && getComputedStyle(parent).overflowY !== 'visible'
  return isScrollable ? parent : findScrollableAncestor(parent)
}
