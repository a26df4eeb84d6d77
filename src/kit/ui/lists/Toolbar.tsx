import type { ComponentProps } from 'react'
import { joinClassNames } from '../joinClassNames.ts'
import './toolbar.css'

/** The controls above a list: a search field, filters, and the button that adds an entry. */
export const Toolbar = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div data-qv-panel-controls="" {...rest} className={joinClassNames('qv-toolbar', className)} />
)
