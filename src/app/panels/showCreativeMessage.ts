import type { CreativeChatEvent } from '../../kit/panels/index.ts'
import { parseId, toText } from '../../lib/read.ts'
import type { App } from '../state/app.ts'

/**
 * Adds a message about a design or video from the Creatives studio to its conversation. Messages
 * without ids or text are ignored.
 */
export function showCreativeMessage({ chat }: Pick<App, 'chat'>, event: CreativeChatEvent): void {
  const threadId = parseId(event.thread_id)
  const id = parseId(event.message_id)
  const operation = toText(event.operation_uuid).trim()
  const message = toText(event.response)
  const status = toText(event.status)
  if (!threadId || !id || !operation || !message.trim()) return
  void chat.receive(threadId, [
    {
      id,
      role: 'assistant',
      message,
      created_at: toText(event.created_at),
      served_by_model: toText(event.model),
      operation_uuid: operation,
      media_generation_status: status,
    },
  ])
  if (status === 'queued') chat.trackResult('media', { ...event })
}
