import type { ReactNode } from 'react'

/**
 * A step in an `ol` with the class `qv-setup-steps`. Additional steps have numbers such as "3½".
 */
export const SetupStep = ({
  number,
  children,
}: {
  number: number | string
  children: ReactNode
}) => (
  <li className="qv-setup-step">
    <span className="qv-setup-number">{number}</span>
    <div>{children}</div>
  </li>
)
