import type { World } from '../../world/world.ts'
import conversations, { type StoredMessage } from './conversations.ts'

/** Messages that the assistant sends on its own, as soon as the app asks for them. */
export default function assistantAlerts(world: World) {
  const { say } = world.use(conversations)
  const waiting = new Map<number, string[]>()

  world.on('POST /api/assistant-alerts/present', ({ json }) => {
    const threadId = Number(json<{ thread_id: number }>().thread_id)
    const texts = waiting.get(threadId) ?? []
    waiting.delete(threadId)
    const messages: StoredMessage[] = texts.map((message) =>
      say(threadId, { role: 'assistant', message }),
    )
    return { messages }
  })
  return {
    alert: (threadId: number, text: string) =>
      void waiting.set(threadId, [...(waiting.get(threadId) ?? []), text]),
  }
}
