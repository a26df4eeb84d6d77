import type { ReactNode } from 'react'
import './design-cards.css'

/** A thumbnail of any shape at the start of a `Row`. */
export const RowPicture = ({ children }: { children: ReactNode }) => (
  <span className="qv-row-picture">{children}</span>
)
