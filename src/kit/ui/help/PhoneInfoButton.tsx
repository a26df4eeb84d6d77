import type { ReactNode } from 'react'
import { useIsPhone } from '../viewport.ts'
import { HelpTrigger } from './HelpTrigger.tsx'

interface PhoneInfoButtonProps {
  label: string
  /** Shows a question mark rather than an "i". */
  help?: boolean
  children: ReactNode
}

/** What a wide screen prints, behind a button on phones. */
export function PhoneInfoButton({ label, help = false, children }: PhoneInfoButtonProps) {
  if (!useIsPhone()) return children
  return (
    <HelpTrigger
      icon={help ? 'help' : 'info'}
      title={label}
      closeLabel="Close information"
      family="mobile-info"
    >
      {children}
    </HelpTrigger>
  )
}
