/*
 * Reads and replaces the list of people who can read a conversation, through one address:
 * `loadSharing` fetches it and `saveSharing` puts the complete new list.
 */
import { createClient } from '../../../lib/http.ts'
import { path } from '../../../lib/urls.ts'
import { listOf, loadPeople } from './people.ts'

const request = createClient({
  errors: ['error'],
  fallback: 'The current sharing list could not be loaded.',
  unreachable: 'Conversation sharing could not be loaded.',
})

/** Who could read a conversation, and who does. */
export async function loadSharing(threadId: number, signal: AbortSignal) {
  // Both requests start together and share the signal. If either fails, the whole load rejects, so
  // callers never get the people without the current shares.
  const [people, { shares }] = await Promise.all([
    loadPeople(signal),
    request(path`/api/chat/threads/${threadId}/shares`, { signal }),
  ])
  // An ID that arrives as "12" becomes 12, which fits the numbers that `saveSharing` takes.
  return { people, sharedWith: listOf(shares).map(({ id }) => Number(id)) }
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
  // A plain success message is dropped; text is returned only with the warning flag.
  return hasWarning && typeof message === 'string' ? message : null
}
