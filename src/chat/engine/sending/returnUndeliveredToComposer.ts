import type { Conversation } from '../conversation.ts'

/**
 * When a conversation opens, moves its undelivered messages back into the composer, unless the
 * conversation still displays them. Messages that may still be delivered (`possiblyDeliveredIds`)
 * stay in the conversation, because the user would otherwise send them twice. By default, these are
 * the ones that are still being sent.
 */
export function returnUndeliveredToComposer(
  { getState, setState, unconfirmedMessages }: Conversation,
  threadId: number | null,
  possiblyDeliveredIds?: ReadonlySet<string>,
): void {
  // If the new conversation belongs to a project, its members can read it. Don't put an undelivered
  // private message into its composer.
  if (threadId === null && getState().newThreadDestination.projectId) return
  const inputs = unconfirmedMessages.takeUndelivered(threadId, possiblyDeliveredIds)
  if (inputs.length > 0)
    setState(({ returnedInputs }) => ({ returnedInputs: [...returnedInputs, ...inputs] }))
}
