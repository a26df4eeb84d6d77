import type { ReactNode } from 'react'
import { HelpPopover } from '../../../kit/ui/index.ts'

/** A muted explanation, behind a "?" on phones. */
export const Help = ({ children }: { children: ReactNode }) => (
  <HelpPopover>
    <div className="qv-mailbox-muted">{children}</div>
  </HelpPopover>
)
