import type { ReactNode } from 'react'
import './design-cards.css'

/** A picture before the words of a `Row`, whatever its shape. */
export const RowPicture = ({ children }: { children: ReactNode }) => (
  <span className="qv-row-picture">{children}</span>
)
