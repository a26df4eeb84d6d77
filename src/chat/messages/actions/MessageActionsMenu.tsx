import type { ChatMessage } from '../../engine/records.ts'
import { SubstituteModelBadge } from '../sources/SubstituteModelBadge.tsx'
import { ConfidenceBadge } from '../sources/ConfidenceBadge.tsx'
import { SourceChips } from '../sources/SourceChips.tsx'
import { MessageActionButtons, useMessageActionContext } from './MessageActionButtons.tsx'
import { isUnknownToService } from './action.ts'
import { MESSAGE_ACTIONS } from './registry.ts'
import './actions.css'

/** The row below a finished answer with its sources and actions. */
export function MessageActionsMenu({ message }: { message: ChatMessage }) {
  const context = useMessageActionContext(message)
  const { sources, confidence } = message.toolMeta ?? {}
  return (
    <div className="qv-response-actions">
      <div className="qv-response-context">
        <SourceChips sources={sources} />
        <ConfidenceBadge confidence={confidence} />
        <SubstituteModelBadge message={message} />
        <MessageActionButtons actions={MESSAGE_ACTIONS.answerSources} context={context} />
      </div>
      <MessageActionButtons
        actions={
          isUnknownToService(message) ? MESSAGE_ACTIONS.unsavedAnswer : MESSAGE_ACTIONS.answer
        }
        context={context}
      />
    </div>
  )
}
