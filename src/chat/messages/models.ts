import { textOf } from '../../lib/read.ts'
import type { ChatMessage } from '../engine/records.ts'

/** Which model was asked for an answer and which one gave it; `selected` is the one in use now. */
export function modelsOf(message: ChatMessage, selected: string) {
  const { toolMeta: meta = {} } = message
  const requested = message.requestedModel || textOf(meta.requested_model) || selected
  const served = message.servedByModel || textOf(meta.served_by_model) || requested
  const servedName = message.servedByModelDisplay || textOf(meta.served_by_model_display) || served
  return { requested, served, servedName }
}
