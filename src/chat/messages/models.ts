import { toTextOrEmpty } from '../../lib/read.ts'
import type { ChatMessage } from '../engine/records.ts'

/**
 * Returns the model that was requested for an answer and the one that has answered. If the message
 * doesn't say which model was requested, `selectedModel` is used.
 */
export function getRequestedAndServedModels(message: ChatMessage, selectedModel: string) {
  const { toolMeta: meta = {} } = message
  const requested = message.requestedModel || toTextOrEmpty(meta.requested_model) || selectedModel
  const served = message.servedByModel || toTextOrEmpty(meta.served_by_model) || requested
  const servedName =
    message.servedByModelDisplay || toTextOrEmpty(meta.served_by_model_display) || served
  return { requested, served, servedName }
}
