import { isObjectWithFields } from '../../../lib/read.ts'
import { sessionStore } from '../../../lib/storage.ts'
import type { QuickAction } from '../contract.ts'
import type { TurnStart } from './turn.ts'

/**
 * A message that the service may not have received, as it is stored in the browser. While it's being
 * sent, `apology` is null and `isBack` is false. Then it has failed or was stopped (`apology`), or
 * its text has returned to the composer (`isBack`).
 */
export interface UnconfirmedMessage {
  requestId: string
  /**
   * ID of the message's conversation. Null if it has none: the message then belongs to the next new
   * conversation.
   */
  threadId: number | null
  text: string
  files: { name: string; type: string; size: number }[]
  quickAction: QuickAction | undefined
  sentAt: string
  /** Time at which the request was sent, as a timestamp in milliseconds. */
  postedAt?: number
  /**
   * IDs of the messages above this one. They determine its position in the list, even if the
   * device's clock is wrong.
   */
  above?: TurnStart['above']
  /** Error message that explains why the message wasn't delivered. Null if there is none yet. */
  apology: string | null
  /**
   * Whether the request ID can't be used again, because the service has rejected the message or was
   * told to stop it. Sending the same text again then creates a new message.
   */
  isSpent?: boolean
  /**
   * Whether the text has returned to the composer, so that the conversation doesn't display this
   * message anymore. Its entry is only kept for the request ID.
   */
  isBack: boolean
}

const KEY = 'quorvin_unsent'

/** Returns the messages that this user has sent in this browser tab before the page was loaded. */
export function loadUnconfirmedMessages(userId: number | undefined): readonly UnconfirmedMessage[] {
  const data = sessionStore.readJson(KEY, isStoredData)
  return data?.user === userId ? (data?.entries ?? []) : []
}

export function storeUnconfirmedMessages(
  userId: number | undefined,
  messages: readonly UnconfirmedMessage[],
): void {
  if (messages.length > 0) sessionStore.writeJson(KEY, { user: userId, entries: messages })
  else sessionStore.remove(KEY)
}

const isStoredData = (value: unknown): value is { user?: number; entries: UnconfirmedMessage[] } =>
  isObjectWithFields(value) &&
  Array.isArray(value['entries']) &&
  value['entries'].every(isObjectWithFields)
