import type { MouseEvent } from 'react'
import { scrollMotion } from '../../../kit/motion/index.ts'
import { scrollerOf } from '../../../kit/ui/index.ts'

/**
 * Scrolls to the top of the page that contains the button, and moves the focus there for screen
 * readers.
 */
export function scrollToTop({ currentTarget }: MouseEvent) {
  const behavior = scrollMotion()
  const page = scrollerOf(currentTarget)
  page?.scrollTo({ top: 0, behavior })
  page?.querySelector<HTMLElement>('.qv-guide-heading')?.focus({ preventScroll: true })
}
