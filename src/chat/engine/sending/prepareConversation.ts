import { isRateLimitError, RequestError } from '../../../lib/http.ts'
import { retryTemporaryFailures, withUploadRetries } from '../../../lib/retryTemporaryFailures.ts'
import type { Conversation } from '../conversation.ts'
import { getUserMessageDisplayText } from './turnMessages.ts'
import { parseNumericId } from '../../../lib/read.ts'
import { sendRequest } from '../service.ts'
import type { Turn } from './turn.ts'

/**
 * Creates the open conversation in the service and returns its ID. If several messages are sent
 * before it exists, they share one request.
 */
export function prepareConversation(conversation: Conversation, turn: Turn): Promise<number> {
  const isCurrent = conversation.createVisitCheck()
  conversation.creationRequest ??= createThread(conversation, turn, isCurrent).catch(
    (error: unknown) => {
      if (isCurrent()) conversation.creationRequest = null
      throw error
    },
  )
  return conversation.creationRequest
}

async function createThread(conversation: Conversation, turn: Turn, isCurrent: () => boolean) {
  const { input, start } = turn
  const requestThreadForMessage = () =>
    sendRequest('/api/v2/chat/send', {
      method: 'POST',
      timeoutMs: 30_000,
      json: {
        turn_control: 'prepare',
        client_request_id: turn.requestId,
        message: getUserMessageDisplayText(input),
        model: conversation.ports.model.getSelected(),
        folder_id: start.destination.folderId,
        project_id: input.projectId ?? start.destination.projectId,
      },
    })
  const retryAfterNetworkError = (error: unknown) => {
    if (error instanceof RequestError && error.kind === 'network') return requestThreadForMessage()
    throw error
  }
  // Don't cancel this request when the message is stopped, because the next message may wait for
  // the same conversation.
  const response = await (input.files?.length
    ? withUploadRetries(requestThreadForMessage)
    : retryTemporaryFailures(
        () => requestThreadForMessage().catch(retryAfterNetworkError),
        undefined,
        isRateLimitError,
      ))
  const threadId = parseNumericId(response['thread_id'])
  if (!threadId) throw new Error('The conversation could not be created.')
  if (isCurrent()) conversation.assignId(threadId)
  void conversation.threads.load()
  return threadId
}
