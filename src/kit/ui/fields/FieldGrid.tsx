import type { ComponentProps } from 'react'
import { joinClassNames } from '../joinClassNames.ts'
import './field-grid.css'

interface FieldGridProps extends ComponentProps<'div'> {
  /** Number of columns, if there is enough room. */
  columns?: 1 | 2 | 3
}

/**
 * Arranges the fields of a form in columns. A field with the class `qv-field-wide` takes up a whole
 * row.
 */
export const FieldGrid = ({ columns = 1, className, ...rest }: FieldGridProps) => (
  <div {...rest} className={joinClassNames('qv-field-grid', className)} data-columns={columns} />
)
