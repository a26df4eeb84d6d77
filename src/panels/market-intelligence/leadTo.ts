import { isFocusFree } from '../../kit/ui/index.ts'

/** Gives the focus to where the user was led, unless they work outside of the panel by now. */
export function leadTo(place: HTMLElement | null | undefined): void {
  const isHere = place?.closest('.qv-panel')?.contains(document.activeElement)
  if (place && (isHere || isFocusFree())) place.focus({ preventScroll: true })
}
