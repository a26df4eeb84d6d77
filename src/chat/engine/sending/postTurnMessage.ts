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
 * response, from which the answer is then read. If the user leaves the conversation, the message is
 * still sent.
 */
export async function postTurnMessage(conversation: Conversation, turn: Turn): Promise<Response> {
  const { unconfirmedMessages, ports } = conversation
  const form = await prepareMessageForm(conversation, turn).catch((error: unknown) => {
    ports.draftUploads.cancel(turn.input.files ?? [])
    throw error
  })
  unconfirmedMessages.markPosted(turn.requestId)
  const response = await turn.requestWithRetries(
    () => postMessageForm(turn, form),
    isRateLimitError,
  )
  turn.isReceivedByService = true
  // The user no longer waits for this answer, so don't download it. It will be in the history.
  if (turn.isOver) response.body?.cancel().catch(() => {})
  else ports.followups.onMessageAccepted()
  return response
}

async function prepareMessageForm(conversation: Conversation, turn: Turn): Promise<FormData> {
  const { unconfirmedMessages, ports } = conversation
  const { input, start } = turn
  const threadId =
    start.threadId ?? (await turn.waitWhileDelivering(prepareConversation(conversation, turn)))
  unconfirmedMessages.moveToThread([turn.requestId], threadId)
  const model = await turn.requestWithRetries(() => turn.waitWhileDelivering(ports.model.forSend()))
  const shouldLocate = !input.location && ports.canShareLocation()
  const location = shouldLocate
    ? await turn.waitWhileDelivering(getDeviceLocationForMessage())
    : (input.location ?? null)
  const attachments = await prepareAttachments(conversation, turn, threadId)
  const isSpoken = ports.voice.isOn()
  // Users can only send follow-ups while they are waiting for the answer.
  const acceptsFollowups =
    !turn.isOver && ports.followups.recordSentMessage(turn.requestId, threadId)
  return buildMessageFormData(turn, {
    threadId,
    model,
    location,
    attachments,
    isSpoken,
    acceptsFollowups,
  })
}

async function postMessageForm(turn: Turn, form: FormData): Promise<Response> {
  turn.isSentToService = true
  try {
    return await sendRequest('/api/v2/chat/send', {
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
    })
  } catch (failure) {
    // A rate-limited message doesn't count as sent. If the user sends another one before the retry,
    // the rate-limited message is dropped, because the two would arrive in the wrong order.
    turn.isSentToService = !isRateLimitError(failure)
    throw failure
  }
}
