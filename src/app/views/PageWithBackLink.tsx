import type { ReactNode } from 'react'
import { IconForTextSymbol } from '../../kit/icons/index.ts'
import { Button } from '../../kit/ui/index.ts'
import { useApp } from '../state/useApp.ts'

/** A page that is displayed instead of the conversation, with a link back to it. */
export function PageWithBackLink({ children }: { children: ReactNode }) {
  const { chat } = useApp()
  return (
    <div className="qv-thread-messages">
      <div className="qv-place">
        <Button
          className="qv-place-back"
          tone="quiet"
          size="small"
          data-qv-way-back=""
          onClick={chat.closeView}
        >
          <IconForTextSymbol sign="←" /> Back to Chat
        </Button>
        {children}
      </div>
    </div>
  )
}
