import { randomUUID } from 'node:crypto'
import type { Conversations } from '../chat/conversations.ts'

interface ResultMessage {
  response: string
  status: string
  /**
   * Identifies the task that the message reports on. All messages about the same task have the same
   * value.
   */
  operation_uuid?: string
}

/**
 * Adds a message to a conversation, and returns it in the format that the design studio expects.
 */
export function postResultInChat(
  chats: Conversations,
  thread_id: number,
  { response, status, operation_uuid = randomUUID() }: ResultMessage,
) {
  const { id, created_at } = chats.addMessage(thread_id, {
    role: 'assistant',
    message: response,
    operation_uuid,
    media_generation_status: status,
  })
  return {
    thread_id,
    message_id: id,
    operation_uuid,
    response,
    model: 'auto',
    created_at,
    status,
  }
}
