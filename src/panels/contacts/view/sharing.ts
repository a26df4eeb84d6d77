import { saying } from '../../../lib/http.ts'
import { path } from '../../../lib/urls.ts'
import { request } from '../contacts.ts'

export interface ShareCandidate {
  id: number
  display_name: string
  role?: string | null
  email?: string | null
}

export interface Sharing {
  candidates: ShareCandidate[]
  /** The ids of those who can read the contact now, ascending. */
  current: number[]
}

export async function loadSharing(contactId: number, signal: AbortSignal): Promise<Sharing> {
  const [{ users = [] }, { shares = [] }] = await Promise.all([
    request<{ users?: ShareCandidate[] }>('/share-candidates', {
      signal,
      ...saying('The account user list could not be loaded.'),
    }),
    request<{ shares?: { id: number | string }[] }>(path`/${contactId}/shares`, {
      signal,
      ...saying('The current sharing list could not be loaded.'),
    }),
  ])
  return { candidates: users, current: shares.map(({ id }) => Number(id)).sort((a, b) => a - b) }
}

/** `expected` is what the choice was made over: the service refuses it when that has changed. */
export async function saveSharing(contactId: number, chosen: number[], expected: number[]) {
  const { notification_warning, message } = await request<SharingReply>(
    path`/${contactId}/shares`,
    {
      method: 'POST',
      json: { user_ids: chosen, expected_user_ids: expected },
      ...saying('Contact sharing could not be updated.'),
    },
  )
  if (!notification_warning) return null
  return message || 'Sharing was updated, but one or more alerts could not be delivered.'
}

interface SharingReply {
  notification_warning?: boolean
  message?: string
}

/** Those who can read it after these were turned: whoever comes new stands at the end. */
export const withTurned = (current: readonly number[], turned: readonly number[]): number[] => [
  ...current.filter((id) => !turned.includes(id)),
  ...turned.filter((id) => !current.includes(id)),
]
