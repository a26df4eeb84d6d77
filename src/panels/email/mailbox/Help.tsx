import type { ReactNode } from 'react'
import { HelpPopover, HintText } from '../../../kit/ui/index.ts'

/** Muted help text. On phones, it is hidden behind a "?" button. */
export const Help = ({ children }: { children: ReactNode }) => (
  <HelpPopover>
    <HintText as="div">{children}</HintText>
  </HelpPopover>
)
