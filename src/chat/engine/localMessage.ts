import { createUuid } from '../../lib/ids.ts'
import type { Conversation } from './conversation.ts'
import type { ChatMessage } from './records.ts'

/** ID of the message that is displayed if the history couldn't be loaded. */
export const LOAD_ERROR_MESSAGE_ID = 'load-error'

/** ID of the message that is displayed if the conversation was deleted or is no longer shared. */
export const GONE_MESSAGE_ID = 'gone'

/** ID of the message that is displayed if a text is too long to send. */
export const TOO_LONG_MESSAGE_ID = 'too-long'

/** Creates a message that exists only on this device. */
export function localMessage(
  role: ChatMessage['role'],
  content: string,
  id = `local:${createUuid()}`,
): ChatMessage {
  return { id, storedId: null, role, content, created_at: new Date().toISOString() }
}

/** Displays a message from the app below all others. Replaces an earlier one with the same ID. */
export function showAppMessage(
  { removeMessage, appendMessages }: Conversation,
  id: string,
  content: string,
): void {
  removeMessage(id)
  appendMessages(localMessage('assistant', content, id))
}
