import type { CreativeChatEvent } from '../../kit/panels/index.ts'
import { idOf, textOf } from '../../lib/read.ts'
import type { App } from '../state/app.ts'

/** Adds a message from the studio to its conversation. Messages without ids or text are ignored. */
export function deliverMessage({ chat }: Pick<App, 'chat'>, event: CreativeChatEvent): void {
  const threadId = idOf(event.thread_id)
  const id = idOf(event.message_id)
  const operation = textOf(event.operation_uuid).trim()
  const message = textOf(event.response)
  const status = textOf(event.status)
  if (!threadId || !id || !operation || !message.trim()) return
  void chat.receive(threadId, [
    {
      id,
      role: 'assistant',
      message,
      created_at: textOf(event.created_at),
      served_by_model: textOf(event.model),
      operation_uuid: operation,
      media_generation_status: status,
    },
  ])
  if (status === 'queued') chat.awaitResult('media', { ...event })
}
