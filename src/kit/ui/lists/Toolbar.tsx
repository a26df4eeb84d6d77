import type { ComponentProps } from 'react'
import { classes } from '../classes.ts'
import './toolbar.css'

/** What stands above a list: a search, filters, the button that adds to it. */
export const Toolbar = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div data-qv-panel-controls="" {...rest} className={classes('qv-toolbar', className)} />
)
