import { isRateLimitError } from '../../../lib/http.ts'
import type { Conversation } from '../conversation.ts'
import { getDeviceLocationForMessage } from './location.ts'
import { prepareConversation } from './prepareConversation.ts'
import { prepareAttachments } from './prepareAttachments.ts'
import { buildMessageFormData } from './sendForm.ts'
import { sendRequest } from '../service.ts'
import type { Turn } from './turn.ts'

/**
 * Sends a message. Returns the response, from which the answer is then read. If the user leaves the
 * conversation, the message is still sent. The steps are:
 *
 * 1. Create the conversation if it's new.
 * 2. Collect the data that is sent with the message, and upload its files.
 * 3. Send the request, and repeat it while the service limits the rate of requests.
 */
export async function postTurnMessage(conversation: Conversation, turn: Turn): Promise<Response> {
  const { unconfirmedMessages, ports } = conversation
  let form: FormData
  try {
    const threadId = await prepareThread(conversation, turn)
    form = await createMessageForm(conversation, turn, threadId)
  } catch (error) {
    ports.draftUploads.cancel(turn.input.files ?? [])
    throw error
  }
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

/** Returns the ID of the message's conversation. Creates the conversation if it's new. */
async function prepareThread(conversation: Conversation, turn: Turn): Promise<number> {
  const threadId =
    turn.start.threadId ?? (await turn.waitWhileDelivering(prepareConversation(conversation, turn)))
  conversation.unconfirmedMessages.moveToThread([turn.requestId], threadId)
  return threadId
}

/** Collects the data that is sent with a message. */
async function createMessageForm(
  conversation: Conversation,
  turn: Turn,
  threadId: number,
): Promise<FormData> {
  const { ports } = conversation
  const model = await turn.requestWithRetries(() => ports.model.forSend())
  const location = await getLocationForMessage(conversation, turn)
  const attachments = await prepareAttachments(conversation, turn, threadId)
  const isAnswerSpoken = ports.voice.isOn()
  // Users can only send follow-ups while they are waiting for the answer.
  const acceptsFollowups =
    !turn.isOver && ports.followups.recordSentMessage(turn.requestId, threadId)
  return buildMessageFormData(turn, {
    threadId,
    model,
    location,
    attachments,
    isAnswerSpoken,
    acceptsFollowups,
  })
}

async function getLocationForMessage({ ports }: Conversation, turn: Turn) {
  if (turn.input.location) return turn.input.location
  return ports.canShareLocation() ? turn.waitWhileDelivering(getDeviceLocationForMessage()) : null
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
