import { uuid } from '../../lib/ids.ts'
import type { ChatMessage } from './records.ts'

/** The message that stands for a history that couldn't be loaded. */
export const LOAD_ERROR = 'load-error'

/** The message that says that the open conversation was deleted elsewhere, or is no longer shared. */
export const GONE = 'gone'

/** The message that says that a text is too long to be sent. */
export const TOO_LONG = 'too-long'

/** A message that this device adds to the list by itself. */
export function localMessage(
  role: ChatMessage['role'],
  content: string,
  id = `local:${uuid()}`,
): ChatMessage {
  return { id, storedId: null, role, content, created_at: new Date().toISOString() }
}
