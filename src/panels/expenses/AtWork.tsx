import type { ReactNode } from 'react'
import { Spinner } from '../../kit/ui/index.ts'

/** What takes minutes, and goes on whatever the panel shows. */
export const AtWork = ({ children }: { children: ReactNode }) => (
  <p className="qv-expense-work" role="status">
    <Spinner />
    <span>{children} You can close this panel.</span>
  </p>
)
