import type { ReactNode } from 'react'
import { classes } from '../classes.ts'
import './quiet-line.css'

interface SecondarySectionsProps {
  className?: string
  children: ReactNode
}

/**
 * For content above a list that is rarely needed: help, totals and filters. On phones, collapsed
 * sections always share a thin line. Expanded sections have their own line.
 */
export const SecondarySections = ({ className, children }: SecondarySectionsProps) => (
  <div className={classes('qv-quiet-line', className)}>{children}</div>
)
