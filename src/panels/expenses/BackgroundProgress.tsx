import type { ReactNode } from 'react'
import { Spinner } from '../../kit/ui/index.ts'

/** Progress line for work that takes minutes and continues while the panel is closed. */
export const BackgroundProgress = ({ children }: { children: ReactNode }) => (
  <p className="qv-expense-work" role="status">
    <Spinner />
    <span>{children} You can close this panel.</span>
  </p>
)
