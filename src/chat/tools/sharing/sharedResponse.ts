/*
 * Shares an assistant's response in two steps, so that the text can be shown before anyone
 * receives it. `prepareResponse` posts the message ID and returns a draft with its token;
 * `sendResponse` then posts that token with the chosen user IDs.
 */
import { createClient } from '../../../lib/http.ts'

/** What the others will read, as the service has written it. Sending names it by its token. */
export interface PreparedResponse {
  token: string
  draft: { sender_name: string; question_summary: string; assistant_response: string } | undefined
}

const request = createClient({
  errors: ['error'],
  fallback: 'Quorvin could not prepare this response for sharing.',
  unreachable: 'Quorvin could not prepare this response for sharing. Nothing was sent.',
})

export async function prepareResponse(
  assistantMessageId: number,
  signal: AbortSignal,
): Promise<PreparedResponse> {
  const answer = await request<{ draft?: PreparedResponse['draft']; draft_token?: string }>(
    '/api/shared-responses/preview',
    { method: 'POST', json: { assistant_message_id: assistantMessageId }, signal },
  )
  // `draft` stays undefined if the answer has none, so a resolved promise alone doesn't mean that
  // there is text to show.
  return { token: answer.draft_token ?? '', draft: answer.draft }
}

const NOT_SENT = 'The response could not be shared. Nothing was sent.'

export async function sendResponse(token: string, userIds: readonly number[]): Promise<string> {
  // This request passes its own error texts, because the ones given to `createClient` speak of
  // preparing, not of sending.
  const { message } = await request<{ message?: string }>('/api/shared-responses/send', {
    method: 'POST',
    json: { draft_token: token, user_ids: userIds },
    fallback: NOT_SENT,
    unreachable: NOT_SENT,
  })
  // `||` also replaces an empty message.
  return message || 'The response was shared.'
}
