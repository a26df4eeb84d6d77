import { isObjectWithFields } from '../../../lib/read.ts'
import { getSession } from '../../../lib/session.ts'
import { sessionStore } from '../../../lib/storage.ts'
import type { QuickAction, SendInput } from '../contract.ts'
import type { Turn, TurnStart } from './turn.ts'

/** A message that the service may not have received. */
export interface UnsentMessage {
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
  /**
   * IDs of the messages above this one. They determine its position in the list, even if the
   * device's clock is wrong.
   */
  above?: TurnStart['above']
  /** Error message that explains why the message wasn't delivered. Null if that's unknown. */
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
  /** Time at which the request was sent, as a timestamp in milliseconds. */
  postedAt?: number
}

/** Request IDs of several messages. Undefined for messages without one. */
type RequestIds = readonly (string | undefined)[]

const KEY = 'quorvin_unsent'

/** How long a message may take to reach the service after its page was closed. */
export const MAX_DELIVERY_MS = 3000

/** The error message for a message that the user has stopped. */
export const STOPPED = 'Stopped before it was sent.'

/**
 * Messages sent in this browser tab that the service may not have received. They are kept until
 * they are delivered or the user gives them up, even after a reload.
 */
export function createUnsentMessageStore() {
  const userId = getSession().user?.id
  const storedData = sessionStore.readJson(KEY, isStoredUnsentData)
  let entries: readonly UnsentMessage[] =
    storedData?.user === userId ? (storedData?.entries ?? []) : []
  /** Request IDs of messages that were sent before a reload. Their files are lost. */
  const fromEarlierPage = new Set(entries.map(({ requestId }) => requestId))
  const pendingTurns = new Map<string, Turn>()
  /** The original input of each message. Its files are lost after a reload. */
  const inputs = new Map<string, SendInput>()

  function replaceUnsentMessages(newEntries: readonly UnsentMessage[]) {
    if (
      newEntries.length === entries.length &&
      newEntries.every((entry, index) => entry === entries[index])
    )
      return
    entries = newEntries
    if (newEntries.length > 0) sessionStore.writeJson(KEY, { user: userId, entries })
    else sessionStore.remove(KEY)
    for (const requestId of inputs.keys())
      if (!entries.some((entry) => entry.requestId === requestId)) inputs.delete(requestId)
  }
  const isPendingFromBeforeReload = ({ requestId, apology, isBack, postedAt = 0 }: UnsentMessage) =>
    fromEarlierPage.has(requestId) && !apology && !isBack && Date.now() - postedAt < MAX_DELIVERY_MS
  const isDeliveryPending = (entry: UnsentMessage) =>
    pendingTurns.has(entry.requestId) || isPendingFromBeforeReload(entry)
  const getPendingRequestIds = (): ReadonlySet<string> =>
    new Set(entries.filter(isDeliveryPending).map(({ requestId }) => requestId))
  const changeUnsentMessages = (
    shouldChange: (entry: UnsentMessage) => boolean,
    changes: Partial<UnsentMessage>,
  ) =>
    replaceUnsentMessages(
      entries.map((entry) => (shouldChange(entry) ? { ...entry, ...changes } : entry)),
    )
  /** Removes unsent messages, including references to them in `above`. */
  function removeUnsentMessages(requestIds: RequestIds) {
    const shouldKeepRequest = (id?: number | string) => !requestIds.some((other) => other === id)
    replaceUnsentMessages(
      entries
        .filter(({ requestId }) => shouldKeepRequest(requestId))
        .map((entry) => ({ ...entry, above: entry.above?.filter(shouldKeepRequest) })),
    )
  }
  const changeUnsentMessage = (requestId: string, changes: Partial<UnsentMessage>) =>
    changeUnsentMessages((entry) => entry.requestId === requestId, changes)

  return {
    /** Returns the unsent messages to display in a conversation, oldest first. */
    getMessagesInThread: (threadId: number | null) =>
      entries.filter(
        (entry) =>
          entry.threadId === threadId &&
          !entry.isBack &&
          pendingTurns.get(entry.requestId)?.isAccepted !== false,
      ),
    find: (requestId: string) => entries.find((entry) => entry.requestId === requestId),
    /** The input of a failed message, unless it was sent before a reload. */
    getFailedInput: (requestId: string) =>
      entries.some((entry) => entry.requestId === requestId && entry.apology)
        ? inputs.get(requestId)
        : undefined,
    /**
     * Whether the conversation has messages that were being sent when the page was reloaded, and
     * may still be delivered.
     */
    hasPendingSinceReload: (threadId: number) =>
      entries.some((entry) => entry.threadId === threadId && isPendingFromBeforeReload(entry)),
    /** Request IDs of messages that may still be delivered. */
    getPendingIds: getPendingRequestIds,
    /** Whether messages are waiting for their uploads, which would be lost if the page closed. */
    hasPendingUploads: () =>
      [...pendingTurns.values()].some(({ input, isPosted }) => !isPosted && !!input.files?.length),

    /**
     * Returns the request ID of an earlier attempt to send the same text in the same conversation.
     * Reusing it prevents duplicates, because the service accepts each ID only once.
     */
    findRequestId(threadId: number | null, input: SendInput): string | undefined {
      const hasSameThreadAndInput = (entry: UnsentMessage) =>
        entry.threadId === threadId && !entry.isSpent && isSameInput(entry, input)
      return entries.findLast(hasSameThreadAndInput)?.requestId
    },

    add(turn: Turn) {
      const { requestId, input, start } = turn
      // End the previous attempt to send this message, because it may still be pending.
      pendingTurns.get(requestId)?.end('refused')
      pendingTurns.set(requestId, turn)
      fromEarlierPage.delete(requestId)
      const entry: UnsentMessage = {
        requestId,
        threadId: start.threadId,
        text: input.text,
        files: (input.files ?? []).map(({ name, type, size }) => ({ name, type, size })),
        quickAction: input.quickAction,
        sentAt: new Date().toISOString(),
        above: start.above,
        apology: null,
        isBack: false,
      }
      // Also remove messages whose text has returned to the composer. That text is part of this
      // message now, or the user has deleted it.
      const hasReturnedToComposer = (other: UnsentMessage) =>
        other.isBack && other.threadId === start.threadId
      // If this message is being sent again, remove its earlier entry, because the new one is added
      // at the end of the conversation.
      removeUnsentMessages([
        requestId,
        ...entries.filter(hasReturnedToComposer).map((other) => other.requestId),
      ])
      inputs.set(requestId, input)
      replaceUnsentMessages([...entries, entry])
    },

    /**
     * Removes earlier rejected messages with the same content as this turn's message. Returns the
     * request IDs of the removed messages.
     */
    removeRepeatedRejections({ start, input }: Turn): string[] {
      const isEarlierRejectionOfInput = (entry: UnsentMessage) =>
        entry.threadId === start.threadId &&
        entry.isSpent === true &&
        entry.apology !== STOPPED &&
        isSameInput(entry, input)
      const removedIds = entries.filter(isEarlierRejectionOfInput).map(({ requestId }) => requestId)
      removeUnsentMessages(removedIds)
      return removedIds
    },

    /**
     * Called when an attempt to send a message has ended. Returns false if a newer attempt has
     * replaced it.
     */
    endAttempt(turn: Turn): boolean {
      const { requestId } = turn
      if (pendingTurns.get(requestId) !== turn) return false
      pendingTurns.delete(requestId)
      return true
    },

    markPosted: (requestId: string) => changeUnsentMessage(requestId, { postedAt: Date.now() }),

    markFailed: (requestId: string, apology: string, isSpent = false) =>
      changeUnsentMessage(requestId, { apology, isSpent }),

    /** Called when the text of an undelivered message is back in the composer. */
    markReturned(turn: Turn) {
      pendingTurns.delete(turn.requestId)
      changeUnsentMessage(turn.requestId, { isBack: true })
    },

    /**
     * Assigns unsent messages to a conversation that the service has just created. If their
     * conversation no longer exists, `threadId` is null, and they are moved to the next new one.
     */
    moveToThread(requestIds: RequestIds, threadId: number | null) {
      changeUnsentMessages((entry) => requestIds.includes(entry.requestId), { threadId })
    },

    /** Called when the service has received the messages, or the user has given them up. */
    remove(requestIds: RequestIds) {
      // Keep references in `above`, because delivered messages stay in the conversation.
      replaceUnsentMessages(entries.filter(({ requestId }) => !requestIds.includes(requestId)))
    },

    /**
     * Returns undelivered messages when a conversation opens. Their text and files go back into the
     * composer, because the conversation doesn't display them.
     */
    takeUndelivered(threadId: number | null, pendingIds = getPendingRequestIds()): SendInput[] {
      const getUnsentMessageFiles = ({ requestId }: UnsentMessage) =>
        inputs.get(requestId)?.files ?? []
      const hasContent = (entry: UnsentMessage) =>
        entry.text.trim() !== '' || getUnsentMessageFiles(entry).length > 0
      // An existing conversation keeps displaying messages that were sent since the last reload, or
      // that the user has stopped. A new conversation displays no earlier messages.
      const staysInConversation = ({ requestId, apology }: UnsentMessage) =>
        threadId !== null && (!fromEarlierPage.has(requestId) || apology === STOPPED)
      const shouldReturnToComposer = (entry: UnsentMessage) =>
        entry.threadId === threadId &&
        hasContent(entry) &&
        !entry.isBack &&
        !pendingIds.has(entry.requestId) &&
        !staysInConversation(entry)
      const returning = entries.filter(shouldReturnToComposer)
      changeUnsentMessages(shouldReturnToComposer, { isBack: true })
      return returning.map((entry) => ({
        text: entry.text,
        files: getUnsentMessageFiles(entry),
        ...(entry.quickAction && { quickAction: entry.quickAction }),
      }))
    },
  }
}

/**
 * Whether the input repeats an earlier message. If the input has no files or no mode, these aren't
 * compared, because a page reload loses them.
 */
function isSameInput(entry: UnsentMessage, { text, files = [], quickAction }: SendInput): boolean {
  const serializeFileNamesAndSizes = (list: readonly { name: string; size: number }[]) =>
    JSON.stringify(list.map(({ name, size }) => [name, size]))
  return (
    entry.text === text &&
    (!quickAction || quickAction === entry.quickAction) &&
    (files.length > 0
      ? serializeFileNamesAndSizes(files) === serializeFileNamesAndSizes(entry.files)
      : text.trim() !== '')
  )
}

const isStoredUnsentData = (value: unknown): value is { user?: number; entries: UnsentMessage[] } =>
  isObjectWithFields(value) &&
  Array.isArray(value['entries']) &&
  value['entries'].every(isObjectWithFields)
