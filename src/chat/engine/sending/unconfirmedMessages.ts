import { isShallowEqual } from '../../../lib/isShallowEqual.ts'
import { getSession } from '../../../lib/session.ts'
import type { SendInput } from '../contract.ts'
import { findAttempts } from './findAttempts.ts'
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
 * - Its text returns to the composer (`markReturned`).
 */
export function createUnconfirmedMessageStore() {
  const userId = getSession().user?.id
  let messages = loadUnconfirmedMessages(userId)
  /** The turns whose messages this page is still delivering, by request ID. */
  const pendingTurns = new Map<string, Turn>()

  const findMessage = (requestId: string) =>
    messages.find((message) => message.requestId === requestId)

  function setMessages(newMessages: readonly UnconfirmedMessage[]) {
    if (isShallowEqual(newMessages, messages)) return
    messages = newMessages
    storeUnconfirmedMessages(userId, messages)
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

  return {
    // Queries
    find: findMessage,

    /** Returns the messages to display in a conversation, oldest first. */
    getMessagesInThread(threadId: number | null) {
      const isBeingPrepared = ({ requestId }: UnconfirmedMessage) =>
        pendingTurns.get(requestId)?.isInConversation === false
      return messages.filter(
        (message) =>
          message.threadId === threadId &&
          !message.isReturnedToComposer &&
          !isBeingPrepared(message),
      )
    },

    /** Returns the request IDs of messages that may still be delivered. */
    getPendingIds(): ReadonlySet<string> {
      const pendingMessages = messages.filter(
        (message) => pendingTurns.has(message.requestId) || isPendingFromEarlierPage(message),
      )
      return new Set(pendingMessages.map(({ requestId }) => requestId))
    },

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

    /** The input of a failed message, unless it was sent before a reload. */
    getFailedInput(requestId: string): SendInput | undefined {
      const message = findMessage(requestId)
      return message?.failureText ? message.input : undefined
    },

    /**
     * Returns the request ID of an earlier attempt to send the same text in the same conversation.
     * Reusing it prevents duplicates, because the service accepts each ID only once.
     */
    findReusableRequestId: (threadId: number | null, input: SendInput): string | undefined =>
      findAttempts(messages, threadId, input).findLast(
        ({ willNeverBeAnswered }) => !willNeverBeAnswered,
      )?.requestId,

    // Changes, in the order in which they happen
    /** Called when a message is being sent, for the first time or again. */
    add(turn: Turn) {
      const { requestId, start } = turn
      // End the previous attempt to send this message, because it may still be pending.
      pendingTurns.get(requestId)?.end('failed')
      pendingTurns.set(requestId, turn)
      // Remove messages whose text has returned to the composer. That text is part of this message
      // now, or the user has deleted it.
      const returnedMessages = messages.filter(
        ({ isReturnedToComposer, threadId }) => isReturnedToComposer && threadId === start.threadId,
      )
      // Also remove the earlier entry of this message, because the new one is added at the end.
      discardMessages([requestId, ...returnedMessages.map((message) => message.requestId)])
      setMessages([...messages, createUnconfirmedMessage(turn)])
    },

    /**
     * Removes earlier rejected messages with the same content as this turn's message. Returns the
     * request IDs of the removed messages.
     */
    removeRepeatedRejections({ start, input }: Turn): string[] {
      const rejectedIds = findAttempts(messages, start.threadId, input)
        .filter(isRejected)
        .map(({ requestId }) => requestId)
      discardMessages(rejectedIds)
      return rejectedIds
    },

    /** Assigns messages to the conversation that the service has created for them. */
    moveToThread: (requestIds: RequestIds, threadId: number) =>
      changeMessages(requestIds, { threadId }),

    markPosted: (requestId: string) => changeMessages([requestId], { postedAt: Date.now() }),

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

    /** Removes messages from this store, because the service has received them. */
    markReceived(requestIds: RequestIds) {
      // Keep references in `idsAbove`, because received messages stay in the conversation.
      setMessages(messages.filter(({ requestId }) => !requestIds.includes(requestId)))
    },

    markFailed: (requestId: string, failure: MessageFailure) =>
      changeMessages([requestId], failure),

    /** Called when the text of messages that weren't delivered is back in the composer. */
    markReturned(requestIds: readonly string[]) {
      for (const requestId of requestIds) pendingTurns.delete(requestId)
      changeMessages(requestIds, { isReturnedToComposer: true })
    },

    /** Called if the conversation of these messages was deleted or is no longer shared. */
    moveToNextNewThread: (requestIds: RequestIds) => changeMessages(requestIds, { threadId: null }),
  }
}

const createUnconfirmedMessage = ({ requestId, input, start }: Turn): UnconfirmedMessage => ({
  requestId,
  threadId: start.threadId,
  text: input.text,
  files: (input.files ?? []).map(({ name, type, size }) => ({ name, type, size })),
  quickAction: input.quickAction,
  sentAt: new Date().toISOString(),
  idsAbove: start.idsAbove,
  failureText: null,
  willNeverBeAnswered: false,
  isReturnedToComposer: false,
  input,
})

/** Whether the service won't answer a message, although the user hasn't stopped it. */
const isRejected = (message: UnconfirmedMessage): boolean =>
  message.willNeverBeAnswered && message.failureText !== STOPPED

/** Whether a message was sent right before a reload, so that it may still be delivered. */
const isPendingFromEarlierPage = (message: UnconfirmedMessage): boolean =>
  // A reload loses the `input`.
  !message.input &&
  !message.failureText &&
  !message.isReturnedToComposer &&
  Date.now() - (message.postedAt ?? 0) < MAX_DELIVERY_MS
