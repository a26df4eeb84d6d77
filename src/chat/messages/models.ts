import { textOf } from '../../lib/read.ts'
import type { ChatMessage } from '../engine/records.ts'

/**
 * Returns the model that was requested for an answer and the one that has answered. `selected` is
 * the current model.
 */
export function modelsOf(message: ChatMessage, selected: string) {
  const { toolMeta: meta = {} } = message
  const requested = message.requestedModel || textOf(meta.requested_model) || selected
  const served = message.servedByModel || textOf(meta.served_by_model) || requested
  const servedName = message.servedByModelDisplay || textOf(meta.served_by_model_display) || served
  return { requested, served, servedName }
}
