import { Badge } from '../../../kit/ui/index.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { useChatStore } from '../../useChat.tsx'

/** Says so when another model has answered than the one that was asked. */
export function AnsweredBy({ message }: { message: ChatMessage }) {
  const { model } = useChatStore()
  const { toolMeta: meta = {} } = message
  const requested = message.requestedModel || meta.requested_model || model.selected()
  const served = message.servedByModel || meta.served_by_model || requested
  const name = message.servedByModelDisplay || meta.served_by_model_display || served
  if (!requested || served === requested) return null
  return <Badge title={`Requested ${requested}; answered by ${name}`}>Answered by {name}</Badge>
}
