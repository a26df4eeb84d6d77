import type { MouseEvent } from 'react'
import { scrollMotion } from '../../../kit/motion/index.ts'
import { scrollerOf } from '../../../kit/ui/index.ts'

/** Leads back to the beginning of what the pressed button stands in. */
export function scrollToTop({ currentTarget }: MouseEvent) {
  const behavior = scrollMotion()
  scrollerOf(currentTarget)?.scrollTo({ top: 0, behavior })
}
