import { isText } from '../page/focus.ts'
import { scrollMotion } from './timing.ts'

/** Containers in which a click and what it opens belong together. */
const SURFACES = '[data-panel-workspace], dialog'

/**
 * Scrolls something that the user has just opened into view once its animation has ended. What was
 * clicked stays visible. Otherwise, the click would seem to have no effect. For elements that are
 * rendered only then: `ref={showOpened}`.
 */
export function showOpened(part: Element | null): void {
  if (part) void showOnceStill(part)
}

/**
 * For details that are only rendered below an open record. If a list loads with open records, it
 * doesn't scroll.
 */
export function showBelow(part: Element | null): void {
  if (part?.parentElement?.contains(document.activeElement)) showOpened(part)
}

async function showOnceStill(part: Element): Promise<void> {
  await Promise.allSettled(part.getAnimations?.().map(({ finished }) => finished) ?? [])
  const pressed = document.activeElement
  if (!pressed || !part.closest(SURFACES)?.contains(pressed)) return
  // The user is typing elsewhere, and this has opened automatically.
  if (isText(pressed) && !part.contains(pressed)) return
  const { top, bottom } = part.getBoundingClientRect()
  const { top: from } = pressed.getBoundingClientRect()
  const place = scrollerAround(part)
  const isTooTall = from <= top && bottom - from > place.clientHeight
  // The control is outside of this scroll area, or the user has moved on in the meantime.
  if (isTooTall && !place.contains(pressed)) return
  const [shown, block] = isTooTall ? [pressed, 'start' as const] : [part, 'nearest' as const]
  shown.scrollIntoView({ block, behavior: scrollMotion() })
}

function scrollerAround({ parentElement: place }: Element): Element {
  if (!place) return document.documentElement
  const scrolls =
    place.scrollHeight > place.clientHeight && getComputedStyle(place).overflowY !== 'visible'
  return scrolls ? place : scrollerAround(place)
}
