import { isRateLimitError } from '../../../lib/http.ts'
import type { Conversation } from '../conversation.ts'
import { getDeviceLocationForMessage } from './location.ts'
import { prepareConversation } from './prepareConversation.ts'
import { prepareAttachments } from './prepareAttachments.ts'
import { buildMessageFormData } from './sendForm.ts'
import { sendRequest } from '../service.ts'
import type { Turn } from './turn.ts'

/**
 * Collects everything that belongs to a message, such as its files, and sends it. Returns the
 * response, from which the answer is then read.
 */
export async function postTurnMessage(conversation: Conversation, turn: Turn): Promise<Response> {
  const { files = [] } = turn.input
  const form = await prepareMessageForm(conversation, turn).catch((error: unknown) => {
    conversation.ports.drafts.cancel(files)
    throw error
  })
  conversation.unconfirmedMessages.markPosted(turn.requestId)
  const postMessageForm = () => {
    turn.isPosted = true
    return sendRequest('/api/v2/chat/send', {
      method: 'POST',
      form,
      read: 'response',
      // Don't retry if the session has expired. The user is sent to the sign-in page, and the text
      // is restored after signing in.
      retry419: false,
      signal: turn.deliverySignal,
      headers: {
        Accept: 'text/event-stream, application/json',
        'X-Quorvin-Progress-Id': turn.progressId,
        'X-Client-Request-Id': turn.requestId,
        'X-QV-Client-Dispatch-Ms': String(Date.now()),
      },
    }).catch((failure: unknown) => {
      // A rate-limited message doesn't count as sent. If the user sends another one before the
      // retry, the rate-limited message is dropped, because the two would arrive in the wrong
      // order.
      turn.isPosted = !isRateLimitError(failure)
      throw failure
    })
  }
  const response = await turn.requestWithRetries(postMessageForm, isRateLimitError)
  turn.isReceived = true
  // The user no longer waits for this answer, so don't download it. It will be in the history.
  if (turn.isOver) response.body?.cancel().catch(() => {})
  else conversation.ports.followups.onMessageAccepted()
  return response
}

async function prepareMessageForm(conversation: Conversation, turn: Turn): Promise<FormData> {
  const { ports } = conversation
  const { input, start } = turn
  const threadId =
    start.threadId ?? (await turn.waitWhileDelivering(prepareConversation(conversation, turn)))
  conversation.unconfirmedMessages.moveToThread([turn.requestId], threadId)
  const model = await turn.requestWithRetries(() => turn.waitWhileDelivering(ports.model.forSend()))
  const shouldLocate = !input.location && ports.canShareLocation()
  const location = shouldLocate
    ? await turn.waitWhileDelivering(getDeviceLocationForMessage())
    : (input.location ?? null)
  const attachments = await prepareAttachments(conversation, turn, threadId)
  return buildMessageFormData(turn, {
    threadId,
    model,
    location,
    attachments,
    isSpoken: ports.voice.isOn(),
    acceptsFollowups: !turn.isOver && ports.followups.recordSentMessage(turn.requestId, threadId),
  })
}
