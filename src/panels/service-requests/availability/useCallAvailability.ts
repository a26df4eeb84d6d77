import { useLoad, usePoll, useRefreshOnWindowFocus } from '../../../kit/data/index.ts'
import { createHttpClient, isConflictError, replaceErrorMessage } from '../../../lib/http.ts'
import { flag, list, optional, object, partialObject, text, textId } from '../../../lib/read.ts'

const availabilityFields = {
  // A response without valid values for these two fields is rejected.
  away: (value: unknown) => (typeof value === 'boolean' ? value : undefined),
  revision: (value: unknown) => (Number.isInteger(value) ? Number(value) : undefined),
  installed: flag,
  phone_agent_enabled: optional(flag),
  phone_agent_status: text,
  /**
   * The user's private phone numbers, each with the names of the transfer destinations that use it.
   */
  transfer_numbers: optional(list(object({ number: textId, labels: list(text) }))),
  can_manage_reception: flag,
}

/** The user's availability for the company's calls. */
const readAvailability = object(availabilityFields)

const PATH = '/api/service-requests/settings'

const request = createHttpClient({
  errorMessageSources: ['message', 'error'],
  fallbackMessage: 'Could not load your call availability.',
})

const loadCallAvailability = (signal: AbortSignal) =>
  request(PATH, {
    query: { personal_phone: 1 },
    unreadable: 'Could not verify your call availability.',
    read: readAvailability,
    retry419: true,
    signal,
  })

/** Saves whether the user is away, and returns the fields that the response contains. */
async function saveAwayStatus(isAway: boolean, revision: number) {
  const { verified, ...saved } = await request(PATH, {
    method: 'PUT',
    json: { phone_availability: { away: isAway, revision } },
    fallbackMessage: 'Your call availability was not saved.',
    // The response may contain only some of the fields.
    read: partialObject({ ...availabilityFields, verified: flag }),
  })
  if (!verified || saved.away !== isAway || saved.revision === undefined)
    throw new Error('The save could not be verified. Refresh your status before trying again.')
  return saved
}

const CHANGED_ELSEWHERE =
  'Your status changed elsewhere. The current setting is shown; choose again if needed.'

/**
 * Loads the user's call availability, which all components with this hook share. Only the component
 * that passes `pollsForChanges` polls for changes.
 */
export function useCallAvailability({ pollsForChanges = false } = {}) {
  const load = useLoad(['call availability'], loadCallAvailability)
  const { reload } = load
  usePoll(reload, { everyMs: 15_000, enabled: pollsForChanges })
  useRefreshOnWindowFocus(load.refreshInBackground, pollsForChanges)
  return {
    load,
    availability: load.data,
    async setAway(away: boolean) {
      const { revision } = await load.waitForData()
      try {
        const saved = await saveAwayStatus(away, revision)
        load.setData((current) => ({ ...current, ...saved }))
      } catch (failure) {
        throw isConflictError(failure) ? replaceErrorMessage(failure, CHANGED_ELSEWHERE) : failure
      }
    },
  }
}
