import { createContext, useContext, type ReactNode } from 'react'
import { useIsPhone } from '../viewport.ts'
import { AssistantHelp } from './HelpTrigger.tsx'

interface HelpPopoverProps {
  title?: string
  mobileOnly?: boolean
  desktopOnly?: boolean
  children: ReactNode
}

const InsideHelp = createContext(false)

/** An explanation that stands in the page where there is room, and behind a "?" on phones. */
export function HelpPopover({
  title = 'More information',
  mobileOnly = false,
  desktopOnly = false,
  children,
}: HelpPopoverProps) {
  const phone = useIsPhone()
  const isInside = useContext(InsideHelp)
  if (phone ? desktopOnly : mobileOnly) return null
  if (!phone || isInside) return children
  return (
    <AssistantHelp title={title}>
      <InsideHelp value={true}>{children}</InsideHelp>
    </AssistantHelp>
  )
}
