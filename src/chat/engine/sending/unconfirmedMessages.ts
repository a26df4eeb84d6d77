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
    getMessagesInThread: (threadId: number | null) =>
      messages.filter((message) => message.threadId === threadId && isInConversation(message)),

    /** Returns the request IDs of messages that may still be delivered. */
    getPendingIds: (): ReadonlySet<string> =>
      new Set(
        messages
          .filter((message) => message.deliveringTurn || isPendingFromEarlierPage(message))
          .map(({ requestId }) => requestId),
      ),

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
      messages.some(
        ({ deliveringTurn, files }) =>
          deliveringTurn?.isSentToService === false && files.length > 0,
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
      findMessage(requestId)?.deliveringTurn?.end('failed')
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
    endDelivery(turn: Turn): boolean {
      const message = findMessage(turn.requestId)
      // If the service has received the message, it's no longer in this store.
      if (message && message.deliveringTurn !== turn) return false
      changeMessages([turn.requestId], { deliveringTurn: undefined })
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
    markReturned: (requestIds: RequestIds) =>
      changeMessages(requestIds, { isReturnedToComposer: true, deliveringTurn: undefined }),

    /** Called if the conversation of these messages was deleted or is no longer shared. */
    moveToNextNewThread: (requestIds: RequestIds) => changeMessages(requestIds, { threadId: null }),
  }
}

function createUnconfirmedMessage(turn: Turn): UnconfirmedMessage {
  const { requestId, input, start } = turn
  return {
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
    deliveringTurn: turn,
  }
}

/** Whether the conversation displays a message. It's only added shortly after the user has sent it. */
const isInConversation = ({ isReturnedToComposer, deliveringTurn }: UnconfirmedMessage): boolean =>
  !isReturnedToComposer && deliveringTurn?.isInConversation !== false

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
