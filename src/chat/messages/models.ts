import { toText } from '../../lib/read.ts'
import type { ChatMessage } from '../engine/records.ts'

/**
 * Returns the model that was requested for an answer and the one that has answered. `selected` is
 * the current model.
 */
export function getMessageModels(message: ChatMessage, selected: string) {
  const { toolMeta: meta = {} } = message
  const requested = message.requestedModel || toText(meta.requested_model) || selected
  const served = message.servedByModel || toText(meta.served_by_model) || requested
  const servedName = message.servedByModelDisplay || toText(meta.served_by_model_display) || served
  return { requested, served, servedName }
}
