import { createTextStoreForUser } from '../../../lib/storedText.ts'
import { parseJsonObjectOrNull, toTextOrEmpty } from '../../../lib/read.ts'
import type { FollowupState } from '../../engine/ports.ts'
import type { FollowupRun } from '../../engine/records.ts'
import type { Followup } from './requests.ts'

const storedText = createTextStoreForUser('quorvin_unanswered_addition')

/**
 * Keeps the follow-up that was sent last until one of these happens:
 *
 * - The service accepts it, or lists it as part of a run. Its text is then removed from the text
 *   field.
 * - The service rejects it.
 * - The user discards it, by changing or deleting its text.
 *
 * It's also stored in the browser, because the user may leave the page before the response arrives.
 */
export function createUnconfirmedFollowup(updateState: (change: Partial<FollowupState>) => void) {
  let followup = loadStoredFollowup()

  function set(newFollowup: Followup | null, change: Partial<FollowupState> = {}) {
    followup = newFollowup
    saveFollowup(newFollowup)
    updateState({ unconfirmedText: newFollowup?.text ?? '', ...change })
  }

  return {
    get: () => followup,
    startPosting: (newFollowup: Followup) => set(newFollowup, { isPosting: true, error: '' }),
    /** Call this when the service has accepted the follow-up. */
    confirm: ({ text }: Followup) => set(null, { deliveredText: text }),
    /** Call this when the service has rejected the follow-up, or the user has deleted its text. */
    discard: () => set(null),
    /** Call this with each list of runs, because the list can contain the follow-up. */
    confirmIfListed(runs: readonly FollowupRun[]) {
      if (followup && isFollowupListed(followup, runs))
        set(null, { deliveredText: followup.text, isPosting: false, error: '' })
    },
  }
}

export const isFollowupListed = ({ client_id }: Followup, runs: readonly FollowupRun[]) =>
  runs.some(({ items }) => items.some((item) => item.client_id === client_id))

function loadStoredFollowup(): Followup | null {
  const fields = parseJsonObjectOrNull(storedText.take() ?? '')
  if (!fields) return null
  const followup = {
    run_id: toTextOrEmpty(fields['run_id']),
    client_id: toTextOrEmpty(fields['client_id']),
    text: toTextOrEmpty(fields['text']),
  }
  // `take` has removed the follow-up, but it's still unconfirmed.
  saveFollowup(followup)
  return followup
}

const saveFollowup = (followup: Followup | null): void =>
  storedText.save(followup ? JSON.stringify(followup) : '')
