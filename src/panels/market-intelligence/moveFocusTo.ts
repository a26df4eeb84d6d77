import { scrollMotion } from '../../kit/motion/index.ts'
import { isFocusFree } from '../../kit/ui/index.ts'

/** Gives the focus to where the user was led, unless they work outside of the panel by now. */
export function moveFocusTo(place: HTMLElement | null | undefined): void {
  const isHere = place?.closest('.qv-panel')?.contains(document.activeElement)
  if (place && (isHere || isFocusFree())) place.focus({ preventScroll: true })
}

/** For the beginning of what a search has found, where the form above leaves little room for it. */
export function scrollToResults(head: HTMLElement | null): void {
  if (head && head.getBoundingClientRect().top > (window.innerHeight * 2) / 3)
    head.scrollIntoView({ block: 'start', behavior: scrollMotion() })
}
