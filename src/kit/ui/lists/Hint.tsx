import type { ComponentProps } from 'react'
import { classes } from '../classes.ts'
import './hint.css'

interface HintProps extends ComponentProps<'p'> {
  /** `span` within a line, `div` around paragraphs. */
  as?: 'p' | 'span' | 'div'
}

/** Small muted words beside what they explain. */
export function Hint({ as: Element = 'p', className, ...rest }: HintProps) {
  return <Element {...rest} className={classes('qv-hint', className)} />
}
