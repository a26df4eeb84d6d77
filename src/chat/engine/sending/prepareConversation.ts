import { isOverLimit, RequestError } from '../../../lib/http.ts'
import { insist, insistWithFiles } from '../../../lib/insist.ts'
import type { Conversation } from '../conversation.ts'
import { displayText } from './bubbles.ts'
import { idOf } from '../../../lib/read.ts'
import { service } from '../service.ts'
import type { Turn } from './turn.ts'

/** Makes the service create the open conversation. Its first messages share one request. */
export function prepareConversation(conversation: Conversation, turn: Turn): Promise<number> {
  const isCurrent = conversation.captureVisit()
  conversation.creation ??= create(conversation, turn, isCurrent).catch((error: unknown) => {
    if (isCurrent()) conversation.creation = null
    throw error
  })
  return conversation.creation
}

async function create(conversation: Conversation, turn: Turn, isCurrent: () => boolean) {
  const { input, start } = turn
  const request = () =>
    service('/api/v2/chat/send', {
      method: 'POST',
      timeoutMs: 30_000,
      json: {
        turn_control: 'prepare',
        client_request_id: turn.requestId,
        message: displayText(input),
        model: conversation.ports.model.selected(),
        folder_id: start.filing.folderId,
        project_id: input.projectId ?? start.filing.projectId,
      },
    })
  const askAgain = (error: unknown) => {
    if (error instanceof RequestError && error.kind === 'network') return request()
    throw error
  }
  // This isn't canceled when the message is stopped, because the next one may wait for the same
  // conversation.
  const reply = await (input.files?.length
    ? insistWithFiles(request)
    : insist(() => request().catch(askAgain), undefined, isOverLimit))
  const threadId = idOf(reply['thread_id'])
  if (!threadId) throw new Error('The conversation could not be created.')
  if (isCurrent()) conversation.assignId(threadId)
  void conversation.threads.load()
  return threadId
}
