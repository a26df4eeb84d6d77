import type { ReactNode } from 'react'
import { classes } from '../classes.ts'
import './quiet-line.css'

interface QuietLineProps {
  className?: string
  children: ReactNode
}

/**
 * What stands above a list and is seldom needed: help, figures, filters. What is folded away there
 * shares a thin line, on phones always; once open it has its own.
 */
export const QuietLine = ({ className, children }: QuietLineProps) => (
  <div className={classes('qv-quiet-line', className)}>{children}</div>
)
