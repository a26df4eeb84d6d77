import type { ChatMessage } from '../../engine/records.ts'
import { ActionButtons, useActionSubject } from './ActionButtons.tsx'
import { MESSAGE_ACTIONS } from './registry.ts'
import './actions.css'

/** The row under a finished answer: what it rests on, and what can be done with it. */
export function MessageActionsMenu({ message }: { message: ChatMessage }) {
  const subject = useActionSubject(message)
  return (
    <div className="qv-response-actions">
      <div className="qv-response-context">
        <ActionButtons actions={MESSAGE_ACTIONS.answerSources} subject={subject} />
      </div>
      <ActionButtons actions={MESSAGE_ACTIONS.answer} subject={subject} />
    </div>
  )
}
