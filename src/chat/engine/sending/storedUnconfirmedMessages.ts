import { isObjectWithFields } from '../../../lib/read.ts'
import { sessionStore } from '../../../lib/storage.ts'
import type { QuickAction, SendInput } from '../contract.ts'
import type { TurnStart } from './turn.ts'

/** A message that the service may not have received. */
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
  idsAbove: TurnStart['idsAbove']
  /** Explains why the message wasn't delivered. Null if it hasn't failed. */
  failureText: string | null
  /**
   * Whether the service won't answer this request, because it has rejected the message or was told to
   * stop it. Sending the same text again then needs a new request ID.
   */
  willNeverBeAnswered: boolean
  /**
   * Whether the text is in the composer again, so that the conversation doesn't display this message
   * anymore. It's only kept for its request ID.
   */
  isReturnedToComposer: boolean
  /**
   * The user's input with its files. Undefined if the message was sent before the page was reloaded,
   * because the browser's storage can't contain files.
   */
  input?: SendInput
}

/** Why a message has failed (see `UnconfirmedMessage`). */
export interface MessageFailure {
  failureText: string
  willNeverBeAnswered: boolean
}

/**
 * A message in the browser's storage. An earlier version of the app may have stored it, so the names
 * of its fields can't change.
 */
type StoredMessage = Omit<
  UnconfirmedMessage,
  'idsAbove' | 'failureText' | 'willNeverBeAnswered' | 'isReturnedToComposer' | 'input'
> & {
  above?: UnconfirmedMessage['idsAbove']
  apology: string | null
  isSpent?: boolean
  isBack: boolean
}

const KEY = 'quorvin_unsent'

/** Returns the messages that this user has sent in this browser tab before the page was loaded. */
export function loadUnconfirmedMessages(userId: number | undefined): readonly UnconfirmedMessage[] {
  const data = sessionStore.readJson(KEY, isStoredData)
  if (!data || data.user !== userId) return []
  return data.entries.map(({ above, apology, isSpent = false, isBack, ...message }) => ({
    ...message,
    idsAbove: above,
    failureText: apology,
    willNeverBeAnswered: isSpent,
    isReturnedToComposer: isBack,
  }))
}

export function storeUnconfirmedMessages(
  userId: number | undefined,
  messages: readonly UnconfirmedMessage[],
): void {
  if (messages.length === 0) return sessionStore.remove(KEY)
  const entries = messages.map(
    ({
      idsAbove,
      failureText,
      willNeverBeAnswered,
      isReturnedToComposer,
      input: _input,
      ...message
    }): StoredMessage => ({
      ...message,
      above: idsAbove,
      apology: failureText,
      isSpent: willNeverBeAnswered,
      isBack: isReturnedToComposer,
    }),
  )
  sessionStore.writeJson(KEY, { user: userId, entries })
}

const isStoredData = (value: unknown): value is { user?: number; entries: StoredMessage[] } =>
  isObjectWithFields(value) &&
  Array.isArray(value['entries']) &&
  value['entries'].every(isObjectWithFields)
