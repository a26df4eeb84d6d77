import { createStoredText } from '../../../lib/storedText.ts'
import { parseFields, toText } from '../../../lib/read.ts'
import type { Followup } from './requests.ts'

const storedText = createStoredText('quorvin_unanswered_addition')

/**
 * Stores a follow-up that has no response yet, because the user may leave the page before the
 * response arrives.
 */
export const storeUnconfirmedFollowup = (followup: Followup | null): void =>
  storedText.save(followup ? JSON.stringify(followup) : '')

export function loadUnconfirmedFollowup(): Followup | null {
  const fields = parseFields(storedText.take() ?? '')
  if (!fields) return null
  const followup = {
    run_id: toText(fields['run_id']),
    client_id: toText(fields['client_id']),
    text: toText(fields['text']),
  }
  storeUnconfirmedFollowup(followup)
  return followup
}
