import type { CreativeChatEvent } from '../../kit/panels/index.ts'
import { parseNumericId, toTextOrEmpty } from '../../lib/read.ts'
import type { App } from '../state/app.ts'

/**
 * Adds a message about a design or video from the Creatives studio to its conversation. Messages
 * without ids or text are ignored.
 */
export function showCreativesMessageInChat(
  { chat }: Pick<App, 'chat'>,
  event: CreativeChatEvent,
): void {
  const threadId = parseNumericId(event.thread_id)
  const id = parseNumericId(event.message_id)
  const operation = toTextOrEmpty(event.operation_uuid).trim()
  const message = toTextOrEmpty(event.response)
  const status = toTextOrEmpty(event.status)
  if (!threadId || !id || !operation || !message.trim()) return
  void chat.receive(threadId, [
    {
      id,
      role: 'assistant',
      message,
      created_at: toTextOrEmpty(event.created_at),
      served_by_model: toTextOrEmpty(event.model),
      operation_uuid: operation,
      media_generation_status: status,
    },
  ])
  if (status === 'queued') chat.trackResult('media', { ...event })
}
