import { getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { rethrowVersionErrorAsConflict } from '../../../lib/rethrowVersionErrorAsConflict.ts'
import { flag, id, list, object, text, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { request } from '../contacts.ts'

const idempotentRequest = createIdempotentClient(request)

const readCandidate = object({ id, display_name: text, role: text, email: text })

type ShareCandidate = Read<typeof readCandidate>

export interface Sharing {
  candidates: ShareCandidate[]
  /** Ids of the people who can see the contact, in ascending order. */
  sharedUserIds: number[]
}

export async function loadContactSharing(contactId: number, signal: AbortSignal): Promise<Sharing> {
  const [{ users }, { shares }] = await Promise.all([
    request('/share-candidates', {
      signal,
      read: object({ users: list(readCandidate) }),
      ...getDefaultErrorMessageOptions('The account user list could not be loaded.'),
    }),
    request(path`/${contactId}/shares`, {
      signal,
      read: object({ shares: list(object({ id })) }),
      ...getDefaultErrorMessageOptions('The current sharing list could not be loaded.'),
    }),
  ])
  return { candidates: users, sharedUserIds: shares.map((share) => share.id).sort((a, b) => a - b) }
}

/**
 * Saves which team members can see a contact, and returns a warning if some of them couldn't be
 * notified. `previousUserIds` is the list before the user changed it. If a colleague has changed it
 * since, the service rejects the request.
 */
export async function saveContactSharing(
  contactId: number,
  userIds: number[],
  previousUserIds: number[],
): Promise<string | null> {
  const { notification_warning, message } = await idempotentRequest
    .update(path`/${contactId}/shares`, {
      read: object({ notification_warning: flag, message: text }),
      json: { user_ids: userIds, expected_user_ids: previousUserIds },
      ...getDefaultErrorMessageOptions('Contact sharing could not be updated.'),
    })
    .catch(rethrowVersionErrorAsConflict)
  if (!notification_warning) return null
  return message || 'Sharing was updated, but one or more alerts could not be delivered.'
}

/**
 * IDs of the people whom the user has added to or removed from those who can see a contact. Storing
 * only the changes makes it possible to apply them to the latest list, so that changes by
 * colleagues are kept.
 */
export interface SharingChange {
  added: number[]
  removed: number[]
}

/**
 * Adds and removes people in the list of those who can see a contact. New people are added at the
 * end.
 */
export const applySharingChange = (
  sharedUserIds: readonly number[],
  { added, removed }: SharingChange,
): number[] => [
  ...sharedUserIds.filter((id) => !removed.includes(id)),
  ...added.filter((id) => !sharedUserIds.includes(id)),
]

/**
 * Returns which people are added and removed, after the user has selected or deselected another
 * person.
 */
export function toggleSharedPerson(
  sharedUserIds: readonly number[],
  change: SharingChange,
  userId: number,
): SharingChange {
  const added = change.added.filter((id) => id !== userId)
  const removed = change.removed.filter((id) => id !== userId)
  const wasSelected = applySharingChange(sharedUserIds, change).includes(userId)
  const isSelected = !wasSelected
  const isSameAsSaved = isSelected === sharedUserIds.includes(userId)
  if (isSameAsSaved) return { added, removed }
  return isSelected
    ? { added: [...added, userId], removed }
    : { added, removed: [...removed, userId] }
}
