import type { World } from '../../world/world.ts'
import conversations, { type StoredMessage } from './conversations.ts'

/**
 * Endpoints for messages that the assistant sends on its own, without a question from the user.
 * They are stored until the app requests them.
 */
export default function assistantAlerts(world: World) {
  const { addMessage } = world.use(conversations)
  const pendingTexts = new Map<number, string[]>()

  world.on('POST /api/assistant-alerts/present', ({ json }) => {
    const threadId = Number(json<{ thread_id: number }>().thread_id)
    const texts = pendingTexts.get(threadId) ?? []
    pendingTexts.delete(threadId)
    const messages: StoredMessage[] = texts.map((message) =>
      addMessage(threadId, { role: 'assistant', message }),
    )
    return { messages }
  })
  return {
    queueAlert: (threadId: number, text: string) =>
      void pendingTexts.set(threadId, [...(pendingTexts.get(threadId) ?? []), text]),
  }
}
