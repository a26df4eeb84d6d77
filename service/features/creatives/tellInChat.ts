import { randomUUID } from 'node:crypto'
import type { Conversations } from '../chat/conversations.ts'

interface Told {
  response: string
  status: string
  /** The messages of one piece of work have the same. */
  operation_uuid?: string
}

/** Says something in a conversation, and gives it as the studio passes it on. */
export function tellInChat(
  chats: Conversations,
  thread_id: number,
  { response, status, operation_uuid = randomUUID() }: Told,
) {
  const { id, created_at } = chats.say(thread_id, {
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
