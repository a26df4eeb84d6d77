import type { ReactNode } from 'react'
import { joinClassNames } from '../joinClassNames.ts'
import './quiet-line.css'

interface SecondarySectionsProps {
  className?: string
  children: ReactNode
}

/**
 * Groups the sections above a list that are rarely needed: help, totals and filters. On phones,
 * collapsed sections share one thin line, and expanded sections have their own.
 */
export const SecondarySections = ({ className, children }: SecondarySectionsProps) => (
  <div className={joinClassNames('qv-quiet-line', className)}>{children}</div>
)
