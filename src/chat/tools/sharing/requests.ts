import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { flag, id, list, optional, type Read, object, text } from '../../../lib/read.ts'
import { readShareableUser } from './people.ts'

const request = createHttpClient({
  errorMessageSources: ['error'],
  ...getDefaultErrorMessageOptions('The account user list could not be loaded.'),
})
const idempotentRequest = createIdempotentClient(request)

export async function loadPeopleToShareWith(signal: AbortSignal) {
  const { users } = await request('/api/chat/shareable-users', {
    signal,
    read: object({ users: list(readShareableUser) }),
  })
  return users
}

/**
 * Loads the people with whom a conversation can be shared, and those with whom it's already shared.
 */
export async function loadPeopleAndShares(threadId: number, signal: AbortSignal) {
  const [people, { shares }] = await Promise.all([
    loadPeopleToShareWith(signal),
    request(path`/api/chat/threads/${threadId}/shares`, {
      signal,
      read: object({ shares: list(object({ id })) }),
      fallbackMessage: 'The current sharing list could not be loaded.',
      unreachable: 'Conversation sharing could not be loaded.',
    }),
  ])
  return { people, sharedWith: shares.map((user) => user.id) }
}

/**
 * Gives exactly these people access to the conversation. Returns the service's warning, if there is
 * one.
 */
export async function saveChatSharing(threadId: number, userIds: readonly number[]) {
  const { notification_warning: hasWarning, message } = await request(
    path`/api/chat/threads/${threadId}/shares`,
    {
      read: object({ notification_warning: flag, message: text }),
      method: 'PUT',
      json: { user_ids: userIds },
      fallbackMessage: 'The sharing list could not be saved.',
      unreachable: 'The sharing list could not be saved. Nothing was changed.',
    },
  )
  return hasWarning && message ? message : null
}

/**
 * Preview of the text that others will receive. The service writes and stores it, so
 * `shareResponseWithUsers` only needs its token.
 */
const readPreview = object({
  draft: optional(object({ sender_name: text, question_summary: text, assistant_response: text })),
  draft_token: text,
})

export type ResponseDraft = Read<typeof readPreview>['draft']

export async function generateShareDraft(assistantMessageId: number, signal: AbortSignal) {
  const { draft, draft_token: token } = await request('/api/shared-responses/preview', {
    method: 'POST',
    json: { assistant_message_id: assistantMessageId },
    signal,
    read: readPreview,
    fallbackMessage: 'Quorvin could not prepare this response for sharing.',
    unreachable: 'Quorvin could not prepare this response for sharing. Nothing was sent.',
  })
  return { token, draft }
}

export async function shareResponseWithUsers(
  draftToken: string,
  userIds: readonly number[],
): Promise<string> {
  const { message } = await idempotentRequest.create('/api/shared-responses/send', {
    read: object({ message: text }),
    json: { draft_token: draftToken, user_ids: userIds },
    fallbackMessage: 'The response could not be shared. Nothing was sent.',
    unreachable:
      'We couldn’t confirm that the response was shared. Please try again. No one will get it twice.',
  })
  return message || 'The response was shared.'
}
