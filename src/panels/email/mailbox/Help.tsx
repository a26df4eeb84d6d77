import type { ReactNode } from 'react'
import { HelpPopover, Hint } from '../../../kit/ui/index.ts'

/** Muted help text. On phones, it is hidden behind a "?" button. */
export const Help = ({ children }: { children: ReactNode }) => (
  <HelpPopover>
    <Hint as="div">{children}</Hint>
  </HelpPopover>
)
