import type { ReactNode } from 'react'
import { HelpPopover, Hint } from '../../../kit/ui/index.ts'

/** A muted explanation. On phones, a "?" button shows it. */
export const Help = ({ children }: { children: ReactNode }) => (
  <HelpPopover>
    <Hint as="div">{children}</Hint>
  </HelpPopover>
)
