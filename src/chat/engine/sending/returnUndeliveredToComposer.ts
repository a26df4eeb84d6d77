import type { SendInput } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import type { UnconfirmedMessage } from './storedUnconfirmedMessages.ts'
import { STOPPED } from './unconfirmedMessages.ts'

/**
 * When a conversation opens, moves its undelivered messages back into the composer, unless the
 * conversation still displays them. Messages that may still be delivered (`possiblyDeliveredIds`)
 * stay in the conversation, because the user would otherwise send them twice. By default, these are
 * the ones that are still being sent.
 */
export function returnUndeliveredToComposer(
  { getState, setState, unconfirmedMessages }: Conversation,
  threadId: number | null,
  possiblyDeliveredIds: ReadonlySet<string> = unconfirmedMessages.getPendingIds(),
): void {
  // If the new conversation belongs to a project, its members can read it. Don't put an undelivered
  // private message into its composer.
  if (threadId === null && getState().newThreadDestination.projectId) return
  const returningMessages = unconfirmedMessages
    .getMessagesInThread(threadId)
    .filter(
      (message) =>
        !possiblyDeliveredIds.has(message.requestId) &&
        !staysInConversation(message) &&
        hasTextOrFiles(message),
    )
  if (returningMessages.length === 0) return
  unconfirmedMessages.markReturned(returningMessages.map(({ requestId }) => requestId))
  const inputs = returningMessages.map(getComposerInput)
  setState(({ returnedInputs }) => ({ returnedInputs: [...returnedInputs, ...inputs] }))
}

/**
 * An existing conversation keeps displaying messages that were sent since the last reload, or that
 * the user has stopped. A new conversation displays no earlier messages.
 */
const staysInConversation = ({ threadId, input, failureText }: UnconfirmedMessage): boolean =>
  threadId !== null && (input !== undefined || failureText === STOPPED)

/** After a reload, the files are lost, so a message may have nothing left to return. */
const hasTextOrFiles = ({ text, input }: UnconfirmedMessage): boolean =>
  text.trim() !== '' || Boolean(input?.files?.length)

const getComposerInput = ({ text, quickAction, input }: UnconfirmedMessage): SendInput => ({
  text,
  files: input?.files ?? [],
  ...(quickAction && { quickAction }),
})
