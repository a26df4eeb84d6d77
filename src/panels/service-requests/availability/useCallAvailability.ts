import { isOutdated, useLoad, usePoll, useWindowFocus } from '../../../kit/data/index.ts'
import { createClient, reworded } from '../../../lib/http.ts'

/** What a user has to do with the company's calls. */
export interface CallAvailability {
  away: boolean
  revision: number
  installed?: boolean
  phone_agent_enabled?: boolean
  phone_agent_status?: string
  /** Private numbers, each with the destinations that use it. */
  transfer_numbers?: { number: string; labels?: string[] }[]
  can_manage_reception?: boolean
}

const PATH = '/api/service-requests/settings'

const request = createClient({
  errors: ['message', 'error'],
  fallback: 'Could not load your call availability.',
})

async function loadAvailability(signal: AbortSignal): Promise<CallAvailability> {
  const answer = await request<CallAvailability>(PATH, { query: { personal_phone: 1 }, signal })
  if (!isState(answer)) throw new Error('Could not verify your call availability.')
  return answer
}

const isState = ({ away, revision }: Partial<CallAvailability>) =>
  typeof away === 'boolean' && Number.isInteger(revision)

async function saveAway(away: boolean, revision: number): Promise<Partial<CallAvailability>> {
  const answer = await request<Partial<CallAvailability> & { verified?: boolean }>(PATH, {
    method: 'PUT',
    json: { phone_availability: { away, revision } },
    fallback: 'Your call availability was not saved.',
  })
  const { verified, success: _, ...saved } = answer as typeof answer & { success?: boolean }
  if (verified !== true || !isState(saved) || saved.away !== away)
    throw new Error('The save could not be verified. Refresh your status before trying again.')
  return saved
}

const CHANGED =
  'Your status changed elsewhere. The current setting is shown; choose again if needed.'

/** The same record for all who show it. One of them `watches` it. */
export function useCallAvailability({ watches = false } = {}) {
  const load = useLoad(['call availability'], loadAvailability)
  const { reload } = load
  usePoll(reload, { everyMs: 15_000, when: watches })
  useWindowFocus(reload, watches)
  return {
    load,
    state: load.data,
    async change(away: boolean) {
      const { revision } = await load.current()
      try {
        const saved = await saveAway(away, revision)
        load.change((known) => ({ ...known, ...saved }))
      } catch (failure) {
        throw isOutdated(failure) ? reworded(failure, CHANGED) : failure
      }
    },
  }
}
