import { createClient, saying } from '../../../lib/http.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { listOf, type Fields } from '../../../lib/read.ts'
import { readPeople, type ShareableUser } from './people.ts'

const request = createClient({
  errors: ['error'],
  ...saying('The account user list could not be loaded.'),
})
const once = createOnce(request)

export async function loadPeople(signal: AbortSignal): Promise<ShareableUser[]> {
  const { users } = await request('/api/chat/shareable-users', { signal })
  return readPeople(users)
}

/** Who could read a conversation, and who does. */
export async function loadSharing(threadId: number, signal: AbortSignal) {
  const [people, { shares }] = await Promise.all([
    loadPeople(signal),
    request(path`/api/chat/threads/${threadId}/shares`, {
      signal,
      fallback: 'The current sharing list could not be loaded.',
      unreachable: 'Conversation sharing could not be loaded.',
    }),
  ])
  return { people, sharedWith: listOf<Fields>(shares).map(({ id }) => Number(id)) }
}

/** From now on these people read the conversation, and nobody else. */
export async function saveSharing(threadId: number, userIds: readonly number[]) {
  const answer = await request(path`/api/chat/threads/${threadId}/shares`, {
    method: 'PUT',
    json: { user_ids: userIds },
    fallback: 'The sharing list could not be saved.',
    unreachable: 'The sharing list could not be saved. Nothing was changed.',
  })
  const { notification_warning: hasWarning, message } = answer
  return hasWarning && typeof message === 'string' ? message : null
}

/** What the others will read, as the service has written it. Sending names it by its token. */
export interface PreparedResponse {
  token: string
  draft: { sender_name: string; question_summary: string; assistant_response: string } | undefined
}

export async function prepareResponse(
  assistantMessageId: number,
  signal: AbortSignal,
): Promise<PreparedResponse> {
  const answer = await request<{ draft?: PreparedResponse['draft']; draft_token?: string }>(
    '/api/shared-responses/preview',
    {
      method: 'POST',
      json: { assistant_message_id: assistantMessageId },
      signal,
      fallback: 'Quorvin could not prepare this response for sharing.',
      unreachable: 'Quorvin could not prepare this response for sharing. Nothing was sent.',
    },
  )
  return { token: answer.draft_token ?? '', draft: answer.draft }
}

export async function sendResponse(token: string, userIds: readonly number[]): Promise<string> {
  const { message } = await once<{ message?: string }>('/api/shared-responses/send', {
    json: { draft_token: token, user_ids: userIds },
    ...saying('The response could not be shared. Nothing was sent.'),
  })
  return message || 'The response was shared.'
}
