import type { ReactNode } from 'react'
import { HintText, HelpPopover } from '../../../kit/ui/index.ts'

interface ViewHeadingProps {
  title: string
  /** One-line description of the view. Phones only show it after a click on "?". */
  about?: string
  action?: ReactNode
}

/** Title and description of a view, with its main action. */
export const ViewHeading = ({ title, about, action }: ViewHeadingProps) => (
  <header className="qv-newsletters-heading">
    <div>
      <h3>{title}</h3>
      {about && (
        <HelpPopover>
          <HintText>{about}</HintText>
        </HelpPopover>
      )}
    </div>
    {action}
  </header>
)
