import type { ComponentProps } from 'react'
import { classes } from '../classes.ts'
import './toolbar.css'

/** The controls above a list: a search field, filters, and the button that adds an entry. */
export const Toolbar = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div data-qv-panel-controls="" {...rest} className={classes('qv-toolbar', className)} />
)
