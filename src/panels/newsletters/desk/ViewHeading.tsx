import type { ReactNode } from 'react'
import { Hint, HelpPopover } from '../../../kit/ui/index.ts'

interface ViewHeadingProps {
  title: string
  /** One line, which phones keep behind a "?". */
  about?: string
  action?: ReactNode
}

/** What a part of the desk holds, and the one thing to do there. */
export const ViewHeading = ({ title, about, action }: ViewHeadingProps) => (
  <header className="qv-newsletters-heading">
    <div>
      <h3>{title}</h3>
      {about && (
        <HelpPopover>
          <Hint>{about}</Hint>
        </HelpPopover>
      )}
    </div>
    {action}
  </header>
)
