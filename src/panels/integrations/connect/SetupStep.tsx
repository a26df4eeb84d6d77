import type { ReactNode } from 'react'

/** One step of many, in an `ol` of the class `qv-setup-steps`. Some stand between two numbers: "3½". */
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
