import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { parseTimeFromService } from '../../../lib/time.ts'
import { path } from '../../../lib/urls.ts'
import { id, list, optional, type Read, object, text } from '../../../lib/read.ts'

/** A message that someone has sent to the user. */
const readMessage = object({
  id,
  message: text,
  sender_pref: text,
  sender_name: text,
  created_at: text,
  read_at: text,
  link_type: text,
  link_id: optional(id),
  /** The user's conversation that contains the message. */
  recipient_thread_id: optional(id),
})

export type BellMessage = Read<typeof readMessage>

export type BellTab = 'unread' | 'all'

const request = createHttpClient({
  errorMessageSources: [],
  ...getDefaultErrorMessageOptions('Messages could not be loaded.'),
})

export async function loadBellMessages(tab: BellTab, signal: AbortSignal): Promise<BellMessage[]> {
  const address = tab === 'unread' ? '/api/messages/unread' : '/api/messages'
  const { messages } = await request(address, {
    signal,
    read: object({ messages: list(readMessage) }),
    logPrefix: 'Could not load messages',
  })
  return messages
}

const MARKING = {
  method: 'PATCH',
  ...getDefaultErrorMessageOptions('That could not be saved. Please try again.'),
} as const

export const markMessageAsRead = (id: number) => request(path`/api/messages/${id}/read`, MARKING)

export const markAllMessagesAsRead = () => request('/api/messages/read-all', MARKING)

export const deleteBellMessage = (id: number) =>
  request(path`/api/messages/${id}`, {
    method: 'DELETE',
    ...getDefaultErrorMessageOptions('The message could not be deleted.'),
    logPrefix: 'Failed to delete message:',
  })

export const deleteMessageConversation = (threadId: number) =>
  request(path`/api/chat/threads/${threadId}/delete`, {
    method: 'PUT',
    treats404AsSuccess: true,
    ...getDefaultErrorMessageOptions(
      'The message was deleted, but its conversation could not be deleted.',
    ),
    logPrefix: 'Failed to delete message:',
  })

export const getSenderPreferredOrFirstName = ({ sender_pref, sender_name }: BellMessage): string =>
  sender_pref || (sender_name.split(' ')[0] ?? '')

/** Returns how long ago a message was sent, for example "59m", "23h" or "2d". */
export function formatShortAge(createdAt: string, now = Date.now()): string {
  const date = parseTimeFromService(createdAt)
  if (!date) return ''
  const minutes = Math.max(0, Math.floor((now - date.getTime()) / 60_000))
  if (minutes < 60) return `${minutes}m`
  return minutes < 1440 ? `${Math.floor(minutes / 60)}h` : `${Math.floor(minutes / 1440)}d`
}
