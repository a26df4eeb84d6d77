import { pollUntilStopped } from '../../../lib/poll.ts'
import { getSession } from '../../../lib/session.ts'
import { path } from '../../../lib/urls.ts'
import type { Conversation } from '../conversation.ts'
import {
  parseNumericId,
  isObjectWithFields,
  toArrayOrEmpty,
  toTextOrEmpty,
  type Fields,
} from '../../../lib/read.ts'
import { sendRequest } from '../service.ts'
import { getLoadedThreadVisitKey } from '../findOpenThread.ts'
import { appendReceivedMessages } from './appendReceivedMessages.ts'
import icon from './reminder.png'
import { restartOnValueChange } from '../../../lib/restartOnValueChange.ts'

/**
 * A message from the assistant that contains reminders: those that are due now, or those that the
 * user missed while away.
 */
interface ReminderMessage {
  id: number
  content: string
  createdAt: string
  kind: 'due' | 'welcome_back'
  reminders: readonly Fields[]
}

/**
 * Polls for reminders, adds them to the open conversation, and confirms their delivery to the
 * service. Pauses while the assistant is answering.
 */
export function startReminderPolling(conversation: Conversation): () => void {
  const userId = getSession().user?.id
  const notified = new Set<string>()

  async function loadAndShowReminders(signal: AbortSignal) {
    const { threadId } = conversation.getState()
    if (!threadId) return
    const response = await sendRequest('/api/reminders/check', {
      query: { thread_id: threadId },
      signal,
    })
    const reminderMessages = toArrayOrEmpty<unknown>(response['chat_presentations']).flatMap(
      (entry) => readReminderMessage(entry, threadId) ?? [],
    )
    if (signal.aborted || reminderMessages.length === 0) return
    const messages = reminderMessages.map(({ id, content, createdAt }) => ({
      id,
      role: 'assistant' as const,
      message: content,
      created_at: createdAt,
    }))
    await appendReceivedMessages(conversation, threadId, messages)
    await waitForNextPaint()
    for (const reminderMessage of reminderMessages) {
      if (signal.aborted) return
      if (reminderMessage.kind === 'due')
        reminderMessage.reminders.forEach(showReminderNotification)
      void confirmReminderDelivery(reminderMessage, signal)
    }
  }

  /** Shows a notification only once, even if the service returns the reminder again. */
  function showReminderNotification({ id, message }: Fields) {
    const key = toTextOrEmpty(id)
    if (globalThis.Notification?.permission !== 'granted' || notified.has(key)) return
    notified.add(key)
    try {
      new Notification('Quorvin Reminder', {
        body: toTextOrEmpty(message),
        icon,
        tag: `reminder-${key}`,
      })
    } catch {
      // Ignore the error: on phones, only service workers can show notifications.
    }
  }

  // The key changes each time a conversation is opened, which restarts the polling. While it's null,
  // polling stops.
  const getThreadVisitToPoll = () =>
    userId && !conversation.getState().isSending ? getLoadedThreadVisitKey(conversation) : null
  return restartOnValueChange([conversation], getThreadVisitToPoll, () =>
    pollUntilStopped(loadAndShowReminders, { everyMs: 30_000 }),
  )
}

/** Confirms the delivery of reminders. The service returns unconfirmed ones again. */
async function confirmReminderDelivery(
  { kind, reminders }: ReminderMessage,
  signal: AbortSignal,
): Promise<void> {
  for (const { id, delivery_claim_token: claim_token } of reminders) {
    if (signal.aborted) return
    const address = path`/api/reminders/${toTextOrEmpty(id)}`
    try {
      const { status } = await sendRequest(`${address}/deliver`, {
        method: 'POST',
        json: { claim_token },
        signal,
      })
      const isDelivered = status === 'succeeded' || status === 'partial'
      if (kind === 'welcome_back' && isDelivered)
        await sendRequest(`${address}/mark-acknowledged`, { method: 'PATCH', signal })
    } catch {
      // Ignore the error, and continue with the other reminders.
    }
  }
}

function readReminderMessage(entry: unknown, threadId: number): ReminderMessage | null {
  if (!isObjectWithFields(entry)) return null
  const { id, thread_id, role, content, created_at, presentation_kind: kind, reminders } = entry
  const isValid = parseNumericId(id) && Number(thread_id) === threadId && role === 'assistant'
  if (!isValid || !toTextOrEmpty(content).trim() || !Array.isArray(reminders)) return null
  if (kind !== 'due' && kind !== 'welcome_back') return null
  return {
    id: Number(id),
    content: toTextOrEmpty(content),
    createdAt: toTextOrEmpty(created_at),
    kind,
    reminders: reminders.filter(isObjectWithFields),
  }
}

/**
 * Waits until the message with a reminder is visible, because the reminder's notification must not
 * appear before it.
 */
const waitForNextPaint = () =>
  new Promise<void>((done) => {
    if (!('requestAnimationFrame' in globalThis)) return done()
    requestAnimationFrame(() => requestAnimationFrame(() => done()))
  })
