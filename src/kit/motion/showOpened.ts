import { isText } from '../page/focus.ts'
import { scrollMotion } from './timing.ts'

/** Where a press and what it opens belong together. */
const SURFACES = '[data-panel-workspace], dialog'

/**
 * What somebody has just opened comes into view once it stands, as far as what was pressed stays there
 * too: else the press seems to have done nothing. For what is drawn anew: `ref={showOpened}`.
 */
export function showOpened(part: Element | null): void {
  if (part) void showOnceStill(part)
}

/** For what stands below a record only while that is open: a list that comes with some open stays still. */
export function showBelow(part: Element | null): void {
  if (part?.parentElement?.contains(document.activeElement)) showOpened(part)
}

async function showOnceStill(part: Element): Promise<void> {
  await Promise.allSettled(part.getAnimations?.().map(({ finished }) => finished) ?? [])
  const pressed = document.activeElement
  if (!pressed || !part.closest(SURFACES)?.contains(pressed)) return
  // Somebody types elsewhere, and it has come by itself.
  if (isText(pressed) && !part.contains(pressed)) return
  const { top, bottom } = part.getBoundingClientRect()
  const { top: from } = pressed.getBoundingClientRect()
  const place = scrollerAround(part)
  const isTooTall = from <= top && bottom - from > place.clientHeight
  // It stands beside it, or somebody has gone on there meanwhile.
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
