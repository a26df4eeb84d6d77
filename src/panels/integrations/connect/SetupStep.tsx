import type { ReactNode } from 'react'

/**
 * A numbered step of setup instructions. Render it in an `ol` with the class `qv-setup-steps`. A
 * step that was added in between has a number such as "3½".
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
