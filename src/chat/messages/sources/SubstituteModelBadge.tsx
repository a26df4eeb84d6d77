import { Badge } from '../../../kit/ui/index.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { useChatStore } from '../../useChatState.tsx'
import { getRequestedAndServedModels } from '../models.ts'

/** Displays which model has answered if another one was requested. */
export function SubstituteModelBadge({ message }: { message: ChatMessage }) {
  const { model } = useChatStore()
  const { requested, served, servedName } = getRequestedAndServedModels(
    message,
    model.getSelected(),
  )
  if (!requested || served === requested) return null
  return (
    <Badge title={`Requested ${requested}; answered by ${servedName}`}>
      Answered by {servedName}
    </Badge>
  )
}
