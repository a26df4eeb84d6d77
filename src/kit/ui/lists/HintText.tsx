import type { ComponentProps } from 'react'
import { joinClassNames } from '../joinClassNames.ts'
import './hint.css'

interface HintTextProps extends ComponentProps<'p'> {
  /** Use `span` within a line, and `div` around paragraphs. */
  as?: 'p' | 'span' | 'div'
}

/** Small, muted text next to the element that it explains. */
export function HintText({ as: Element = 'p', className, ...rest }: HintTextProps) {
  return <Element {...rest} className={joinClassNames('qv-hint', className)} />
}
