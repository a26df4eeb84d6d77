import type { MouseEvent } from 'react'
import { scrollMotion } from '../../../kit/motion/index.ts'

/** Leads back to the beginning of what the pressed button stands in. */
export function scrollToTop({ currentTarget }: MouseEvent) {
  const behavior = scrollMotion()
  currentTarget.closest('.qv-panel-body')?.scrollTo({ top: 0, behavior })
}
