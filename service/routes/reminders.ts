/*
 * Holds due reminders in memory, from the moment `fallsDue` posts them to a conversation until the
 * app confirms delivery. The check only reads, so a reminder is offered at each poll until
 * `deliver` comes back with the claim that the check handed out.
 */
import { randomUUID } from 'node:crypto'
import { refuse, type World } from '../world.ts'
import conversations from './conversations.ts'

interface DueReminder {
  id: number
  text: string
  claim: string
  /** The message that tells of it. */
  presentation: { id: number; thread_id: number; content: string; created_at: string }
}

/** Reminders that have fallen due and wait until the app confirms that it has shown them. */
export default function reminders(world: World) {
  const { say } = world.use(conversations)
  const due = new Map<number, DueReminder>()

  // In each entry the outer `id` is the message's; the one inside `reminders` is the reminder's,
  // which `deliver` expects in its path.
  world.on('GET /api/reminders/check', ({ query }) => {
    const thread = Number(query.get('thread_id'))
    const here = [...due.values()].filter(({ presentation }) => presentation.thread_id === thread)
    return {
      chat_presentations: here.map(({ id, text, claim, presentation }) => ({
        ...presentation,
        role: 'assistant',
        presentation_kind: 'due',
        reminders: [{ id, message: text, delivery_claim_token: claim }],
      })),
    }
  })
  world.on('POST /api/reminders/:id/deliver', ({ params, json }) => {
    const reminder = due.get(Number(params.id))
    // Once delivered, a reminder is gone from the map, so a repeat with the same token gets 409.
    if (reminder?.claim !== json<{ claim_token: string }>().claim_token)
      throw refuse(409, 'This reminder is delivered elsewhere.')
    due.delete(Number(params.id))
    return { status: 'succeeded' }
  })
  world.on('PATCH /api/reminders/:id/mark-acknowledged', () => ({ success: true }))

  return {
    fallsDue(thread_id: number, text: string) {
      const content = `⏰ **Reminder:** ${text}`
      // The message is stored first, because the presentation needs its id and time.
      const { id, created_at } = say(thread_id, { role: 'assistant', message: content })
      const reminder = world.nextId()
      const presentation = { id, thread_id, content, created_at }
      due.set(reminder, { id: reminder, text, claim: randomUUID(), presentation })
    },
  }
}
