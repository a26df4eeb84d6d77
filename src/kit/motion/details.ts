import { finishHeightAnimations, isCollapsing, animateHeight } from './height.ts'
import { scrollOpenedElementIntoView } from './scrollOpenedElementIntoView.ts'
import { prefersReducedMotion } from './timing.ts'

const CONTROLS = 'a, button, input, select, textarea, [contenteditable="true"]'

/**
 * Animates every `<details>` that the user opens or closes, and scrolls opened ones into view. Call
 * the returned function to stop this.
 */
export function installDetailsMotion(): () => void {
  document.addEventListener('click', animateClickedDetailsElement)
  document.addEventListener('toggle', scrollToDetailsOpenedByUser, true)
  return () => {
    document.removeEventListener('click', animateClickedDetailsElement)
    document.removeEventListener('toggle', scrollToDetailsOpenedByUser, true)
    finishHeightAnimations()
  }
}

function scrollToDetailsOpenedByUser({ target }: Event): void {
  // Only scroll to a `<details>` element if the user has opened it, so that it contains the focus.
  // Others are open initially, or open automatically.
  if (!(target instanceof HTMLDetailsElement) || !target.contains(document.activeElement)) return
  if (target.open) scrollOpenedElementIntoView(target)
}

/** Animates a clicked `<details>`, if possible. Otherwise, the browser handles the click. */
export function animateClickedDetailsElement(event: MouseEvent): void {
  if (event.defaultPrevented || prefersReducedMotion()) return
  const { target } = event
  if (!(target instanceof Element) || target.closest(CONTROLS)) return
  const summary = target.closest('summary')
  const details = summary?.parentElement
  if (!(details instanceof HTMLDetailsElement) || details.firstElementChild !== summary) return
  // Don't animate a `<details>` with a `name`: when it opens, the browser closes the others with
  // the same name at once, without an animation.
  if (details.name || details.closest('[data-qv-motion="off"]')) return
  event.preventDefault()
  const isOpen = details.open && !isCollapsing(details)
  animateDetails(details, !isOpen)
}

export function animateDetails(details: HTMLDetailsElement, shouldOpen: boolean): void {
  if (shouldOpen) details.open = true
  animateHeight(
    details,
    shouldOpen,
    () => getClosedHeight(details),
    () => {
      // If the element was closed or removed during the animation, leave it like that.
      if (details.isConnected && details.open) details.open = shouldOpen
    },
  )
}

function getClosedHeight(details: HTMLDetailsElement): number {
  const paddingAndBorders = sumStyleLengths(
    details,
    'padding-top',
    'padding-bottom',
    'border-top-width',
    'border-bottom-width',
  )
  const summary = details.firstElementChild
  const summaryHeight = summary
    ? summary.getBoundingClientRect().height +
      sumStyleLengths(summary, 'margin-top', 'margin-bottom')
    : 0
  return Math.max(sumStyleLengths(details, 'min-height'), paddingAndBorders + summaryHeight)
}

function sumStyleLengths(element: Element, ...propertyNames: string[]): number {
  const style = getComputedStyle(element)
  return propertyNames.reduce(
    (sum, name) => sum + (Number.parseFloat(style.getPropertyValue(name)) || 0),
    0,
  )
}
