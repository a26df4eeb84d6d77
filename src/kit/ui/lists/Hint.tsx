import type { ComponentProps } from 'react'
import { classes } from '../classes.ts'
import './hint.css'

interface HintProps extends ComponentProps<'p'> {
  /** Use `span` within a line, and `div` around paragraphs. */
  as?: 'p' | 'span' | 'div'
}

/** Small, muted text next to the element that it explains. */
export function Hint({ as: Element = 'p', className, ...rest }: HintProps) {
  return <Element {...rest} className={classes('qv-hint', className)} />
}
