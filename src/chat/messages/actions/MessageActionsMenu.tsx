import type { ChatMessage } from '../../engine/records.ts'
import { AnsweredBy } from '../sources/AnsweredBy.tsx'
import { ConfidenceBadge } from '../sources/ConfidenceBadge.tsx'
import { SourceChips } from '../sources/SourceChips.tsx'
import { ActionButtons, useActionContext } from './ActionButtons.tsx'
import { isUnknownToService } from './action.ts'
import { MESSAGE_ACTIONS } from './registry.ts'
import './actions.css'

/** The row below a finished answer with its sources and actions. */
export function MessageActionsMenu({ message }: { message: ChatMessage }) {
  const context = useActionContext(message)
  const { sources, confidence } = message.toolMeta ?? {}
  return (
    <div className="qv-response-actions">
      <div className="qv-response-context">
        <SourceChips sources={sources} />
        <ConfidenceBadge confidence={confidence} />
        <AnsweredBy message={message} />
        <ActionButtons actions={MESSAGE_ACTIONS.answerSources} context={context} />
      </div>
      <ActionButtons
        actions={
          isUnknownToService(message) ? MESSAGE_ACTIONS.unsavedAnswer : MESSAGE_ACTIONS.answer
        }
        context={context}
      />
    </div>
  )
}
