import type { MouseEvent } from 'react'
import { scrollMotion } from '../../../kit/motion/index.ts'
import { scrollerOf } from '../../../kit/ui/index.ts'

/** Leads back to the beginning of what the pressed button stands in, those who listen as well. */
export function scrollToTop({ currentTarget }: MouseEvent) {
  const behavior = scrollMotion()
  const page = scrollerOf(currentTarget)
  page?.scrollTo({ top: 0, behavior })
  page?.querySelector<HTMLElement>('.qv-guide-heading')?.focus({ preventScroll: true })
}
