import { isShallowEqual } from '../../../lib/isShallowEqual.ts'
import { getSession } from '../../../lib/session.ts'
import type { SendInput } from '../contract.ts'
import {
  loadUnconfirmedMessages,
  storeUnconfirmedMessages,
  type MessageFailure,
  type UnconfirmedMessage,
} from './storedUnconfirmedMessages.ts'
import type { Turn } from './turn.ts'

/** Request IDs of several messages. Undefined for messages without one. */
type RequestIds = readonly (string | undefined)[]

/** How long a message may take to reach the service after its page was closed. */
export const MAX_DELIVERY_MS = 3000

/** The error message for a message that the user has stopped. */
export const STOPPED = 'Stopped before it was sent.'

/**
 * Messages sent in this browser tab that the service may not have received. They are stored in the
 * browser, so that a reload doesn't lose them. Each message is added right before it's sent. After
 * that, one of these happens:
 *
 * - The service receives it (`markReceived`), and it's removed.
 * - It fails or is stopped (`markFailed`). The conversation displays the error message.
 * - Its text returns to the composer (`markReturned` and `takeUndelivered`).
 */
export function createUnconfirmedMessageStore() {
  const userId = getSession().user?.id
  let messages = loadUnconfirmedMessages(userId)
  /** Request IDs of messages that were sent before a reload. Their files are lost. */
  const idsFromEarlierPage = new Set(messages.map(({ requestId }) => requestId))
  /** The messages that this page is sending. */
  const pendingTurns = new Map<string, Turn>()
  /** The original input of each message that this page has sent, with its files. */
  const inputs = new Map<string, SendInput>()

  const findMessage = (requestId: string) =>
    messages.find((message) => message.requestId === requestId)

  function setMessages(newMessages: readonly UnconfirmedMessage[]) {
    if (isShallowEqual(newMessages, messages)) return
    messages = newMessages
    storeUnconfirmedMessages(userId, messages)
    for (const requestId of inputs.keys()) if (!findMessage(requestId)) inputs.delete(requestId)
  }

  const changeMessages = (requestIds: RequestIds, changes: Partial<UnconfirmedMessage>) =>
    setMessages(
      messages.map((message) =>
        requestIds.includes(message.requestId) ? { ...message, ...changes } : message,
      ),
    )

  /**
   * Removes messages that the conversation no longer displays either. Other messages can't be
   * positioned below them anymore.
   */
  function discardMessages(requestIds: RequestIds) {
    const shouldKeep = (id: number | string) => !requestIds.some((other) => other === id)
    setMessages(
      messages
        .filter(({ requestId }) => shouldKeep(requestId))
        .map((message) => ({ ...message, idsAbove: message.idsAbove?.filter(shouldKeep) })),
    )
  }

  /** Whether a message was sent right before a reload, so that it may still be delivered. */
  const isPendingFromEarlierPage = (message: UnconfirmedMessage) =>
    idsFromEarlierPage.has(message.requestId) &&
    !message.failureText &&
    !message.isReturnedToComposer &&
    Date.now() - (message.postedAt ?? 0) < MAX_DELIVERY_MS

  /** Returns the request IDs of messages that may still be delivered. */
  const getPendingIds = (): ReadonlySet<string> =>
    new Set(
      messages
        .filter(
          (message) => pendingTurns.has(message.requestId) || isPendingFromEarlierPage(message),
        )
        .map(({ requestId }) => requestId),
    )

  return {
    find: findMessage,
    getPendingIds,

    /** Returns the messages to display in a conversation, oldest first. */
    getMessagesInThread: (threadId: number | null) =>
      messages.filter(
        (message) =>
          message.threadId === threadId &&
          !message.isReturnedToComposer &&
          pendingTurns.get(message.requestId)?.isInConversation !== false,
      ),

    /** The input of a failed message, unless it was sent before a reload. */
    getFailedInput: (requestId: string) =>
      findMessage(requestId)?.failureText ? inputs.get(requestId) : undefined,

    /**
     * Whether the conversation has messages that were being sent when the page was reloaded, and
     * may still be delivered.
     */
    wasSendingBeforePageReload: (threadId: number) =>
      messages.some(
        (message) => message.threadId === threadId && isPendingFromEarlierPage(message),
      ),

    /** Whether messages are waiting for their uploads, which would be lost if the page closed. */
    hasPendingUploads: () =>
      [...pendingTurns.values()].some(
        ({ input, isSentToService }) => !isSentToService && !!input.files?.length,
      ),

    /**
     * Returns the request ID of an earlier attempt to send the same text in the same conversation.
     * Reusing it prevents duplicates, because the service accepts each ID only once.
     */
    findReusableRequestId: (threadId: number | null, input: SendInput): string | undefined =>
      messages.findLast(
        (message) =>
          message.threadId === threadId &&
          !message.needsNewRequestId &&
          isSameInput(message, input),
      )?.requestId,

    /** Called when a message is being sent, for the first time or again. */
    add(turn: Turn) {
      const { requestId, input, start } = turn
      // End the previous attempt to send this message, because it may still be pending.
      pendingTurns.get(requestId)?.end('failed')
      pendingTurns.set(requestId, turn)
      idsFromEarlierPage.delete(requestId)
      // Remove messages whose text has returned to the composer. That text is part of this message
      // now, or the user has deleted it.
      const returnedMessages = messages.filter(
        ({ isReturnedToComposer, threadId }) => isReturnedToComposer && threadId === start.threadId,
      )
      // Also remove the earlier entry of this message, because the new one is added at the end.
      discardMessages([requestId, ...returnedMessages.map((message) => message.requestId)])
      inputs.set(requestId, input)
      const newMessage: UnconfirmedMessage = {
        requestId,
        threadId: start.threadId,
        text: input.text,
        files: (input.files ?? []).map(({ name, type, size }) => ({ name, type, size })),
        quickAction: input.quickAction,
        sentAt: new Date().toISOString(),
        idsAbove: start.idsAbove,
        failureText: null,
        needsNewRequestId: false,
        isReturnedToComposer: false,
      }
      setMessages([...messages, newMessage])
    },

    /**
     * Removes earlier rejected messages with the same content as this turn's message. Returns the
     * request IDs of the removed messages.
     */
    removeRepeatedRejections({ start, input }: Turn): string[] {
      const rejectedIds = messages
        .filter(
          (message) =>
            message.threadId === start.threadId &&
            message.needsNewRequestId &&
            message.failureText !== STOPPED &&
            isSameInput(message, input),
        )
        .map(({ requestId }) => requestId)
      discardMessages(rejectedIds)
      return rejectedIds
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

    markPosted: (requestId: string) => changeMessages([requestId], { postedAt: Date.now() }),

    markFailed: (requestId: string, failure: MessageFailure) =>
      changeMessages([requestId], failure),

    /** Called when the text of a rejected message is back in the composer. */
    markReturned({ requestId }: Turn) {
      pendingTurns.delete(requestId)
      changeMessages([requestId], { isReturnedToComposer: true })
    },

    /** Removes messages from this store, because the service has received them. */
    markReceived(requestIds: RequestIds) {
      // Keep references in `idsAbove`, because received messages stay in the conversation.
      setMessages(messages.filter(({ requestId }) => !requestIds.includes(requestId)))
    },

    /** Assigns messages to the conversation that the service has created for them. */
    moveToThread: (requestIds: RequestIds, threadId: number) =>
      changeMessages(requestIds, { threadId }),

    /** Called if the conversation of these messages was deleted or is no longer shared. */
    moveToNextNewThread: (requestIds: RequestIds) => changeMessages(requestIds, { threadId: null }),

    /**
     * Returns undelivered messages when a conversation opens. Their text and files go back into the
     * composer, because the conversation doesn't display them.
     */
    takeUndelivered(
      threadId: number | null,
      possiblyDeliveredIds: ReadonlySet<string> = getPendingIds(),
    ): SendInput[] {
      const getFiles = ({ requestId }: UnconfirmedMessage) => inputs.get(requestId)?.files ?? []
      // An existing conversation keeps displaying messages that were sent since the last reload, or
      // that the user has stopped. A new conversation displays no earlier messages.
      const staysInConversation = ({ requestId, failureText }: UnconfirmedMessage) =>
        threadId !== null && (!idsFromEarlierPage.has(requestId) || failureText === STOPPED)
      const returningMessages = messages.filter(
        (message) =>
          message.threadId === threadId &&
          !message.isReturnedToComposer &&
          !possiblyDeliveredIds.has(message.requestId) &&
          !staysInConversation(message) &&
          (message.text.trim() !== '' || getFiles(message).length > 0),
      )
      changeMessages(
        returningMessages.map(({ requestId }) => requestId),
        { isReturnedToComposer: true },
      )
      return returningMessages.map((message) => ({
        text: message.text,
        files: getFiles(message),
        ...(message.quickAction && { quickAction: message.quickAction }),
      }))
    },
  }
}

/**
 * Whether the input repeats an earlier message. If the input has no files or no mode, these aren't
 * compared, because a page reload loses them.
 */
function isSameInput(
  message: UnconfirmedMessage,
  { text, files = [], quickAction }: SendInput,
): boolean {
  const serializeFileNamesAndSizes = (list: readonly { name: string; size: number }[]) =>
    JSON.stringify(list.map(({ name, size }) => [name, size]))
  return (
    message.text === text &&
    (!quickAction || quickAction === message.quickAction) &&
    (files.length > 0
      ? serializeFileNamesAndSizes(files) === serializeFileNamesAndSizes(message.files)
      : text.trim() !== '')
  )
}
