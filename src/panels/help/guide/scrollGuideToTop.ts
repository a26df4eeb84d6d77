import type { MouseEvent } from 'react'
import { getScrollBehavior } from '../../../kit/motion/index.ts'
import { findScrollContainer } from '../../../kit/ui/index.ts'

/**
 * Scrolls to the top of the guide page that contains the clicked button, and moves the focus to its
 * heading for screen readers.
 */
export function scrollGuideToTop({ currentTarget }: MouseEvent) {
  const behavior = getScrollBehavior()
  const page = findScrollContainer(currentTarget)
  page?.scrollTo({ top: 0, behavior })
  page?.querySelector<HTMLElement>('.qv-guide-heading')?.focus({ preventScroll: true })
}
