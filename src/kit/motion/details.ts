import { finishMoves, headingOf, moveHeight } from './height.ts'
import { showOpened } from './showOpened.ts'
import { prefersReducedMotion } from './timing.ts'

const CONTROLS = 'a, button, input, select, textarea, [contenteditable="true"]'

/** Animates all `<details>` and scrolls them into view until the returned function is called. */
export function installDetailsMotion(): () => void {
  document.addEventListener('click', moveClickedDetails)
  document.addEventListener('toggle', showToggled, true)
  return () => {
    document.removeEventListener('click', moveClickedDetails)
    document.removeEventListener('toggle', showToggled, true)
    finishMoves()
  }
}

function showToggled({ target }: Event): void {
  // Others are open initially, or open automatically.
  if (!(target instanceof HTMLDetailsElement) || !target.contains(document.activeElement)) return
  if (target.open) showOpened(target)
}

/** Animates a clicked `<details>`, if possible. Otherwise, the browser handles the click. */
export function moveClickedDetails(event: MouseEvent): void {
  if (event.defaultPrevented || prefersReducedMotion()) return
  const { target } = event
  if (!(target instanceof Element) || target.closest(CONTROLS)) return
  const summary = target.closest('summary')
  const details = summary?.parentElement
  if (!(details instanceof HTMLDetailsElement) || details.firstElementChild !== summary) return
  // In a group with the same name, the browser closes the others itself, without an animation.
  if (details.name || details.closest('[data-qv-motion="off"]')) return
  event.preventDefault()
  const isOpening = details.open && headingOf(details) !== false
  moveDetails(details, !isOpening)
}

export function moveDetails(details: HTMLDetailsElement, open: boolean): void {
  if (open) details.open = true
  moveHeight(
    details,
    open,
    () => closedHeight(details),
    () => {
      // If the element was closed or removed during the animation, leave it like that.
      if (details.isConnected && details.open) details.open = open
    },
  )
}

function closedHeight(details: HTMLDetailsElement): number {
  const own = sumOf(
    details,
    'padding-top',
    'padding-bottom',
    'border-top-width',
    'border-bottom-width',
  )
  const summary = details.firstElementChild
  const row = summary
    ? summary.getBoundingClientRect().height + sumOf(summary, 'margin-top', 'margin-bottom')
    : 0
  return Math.max(sumOf(details, 'min-height'), own + row)
}

function sumOf(element: Element, ...lengths: string[]): number {
  const style = getComputedStyle(element)
  return lengths.reduce(
    (sum, name) => sum + (Number.parseFloat(style.getPropertyValue(name)) || 0),
    0,
  )
}
