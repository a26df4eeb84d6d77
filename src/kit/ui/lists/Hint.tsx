import type { ComponentProps } from 'react'
import { classes } from '../classes.ts'
import './hint.css'

interface HintProps extends ComponentProps<'p'> {
  /** Within a line. */
  inline?: boolean
}

/** Small muted words beside what they explain. */
export function Hint({ inline = false, className, ...rest }: HintProps) {
  const Words = inline ? 'span' : 'p'
  return <Words {...rest} className={classes('qv-hint', className)} />
}
