import { createTextStoreForUser } from '../../../lib/storedText.ts'
import { parseJsonObjectOrNull, toTextOrEmpty } from '../../../lib/read.ts'
import type { Followup } from './requests.ts'

const storedText = createTextStoreForUser('quorvin_unanswered_addition')

/**
 * Stores a follow-up that the service hasn't confirmed yet, because the user may leave the page
 * before the response arrives. Null removes the stored one.
 */
export const storeOrRemoveUnconfirmedFollowup = (followup: Followup | null): void =>
  storedText.save(followup ? JSON.stringify(followup) : '')

export function loadUnconfirmedFollowup(): Followup | null {
  const fields = parseJsonObjectOrNull(storedText.take() ?? '')
  if (!fields) return null
  const followup = {
    run_id: toTextOrEmpty(fields['run_id']),
    client_id: toTextOrEmpty(fields['client_id']),
    text: toTextOrEmpty(fields['text']),
  }
  // `take` has removed the follow-up, but it's still unconfirmed.
  storeOrRemoveUnconfirmedFollowup(followup)
  return followup
}
