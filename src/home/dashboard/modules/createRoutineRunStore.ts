import { createStore } from 'zustand/vanilla'
import { confirmAction } from '../../../kit/ui/index.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { object, text } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { csrfToken } from '../../../lib/session.ts'
import { path } from '../../../lib/urls.ts'
import type { Dashboard } from '../createDashboardStore.ts'
import { getDashboardSection, type PinnedRoutine } from '../records.ts'

interface Run {
  isRunning: boolean
  /** The service's message about the routine's run, or the reason why it didn't start. */
  message: string
  isError: boolean
}

type Runs = Readonly<Record<number, Run | undefined>>

const request = createHttpClient({
  sendsXhrHeader: true,
  errorMessageSources: ['error'],
  fallbackMessage: (status) => `Run failed (HTTP ${status}).`,
  unreachable: 'Could not queue this Routine.',
  isSuccess: ({ error }) => !error,
})

const idempotentRequest = createIdempotentClient(request)

/** Wait this long before reloading the dashboard, so that its data includes the queued run. */
const REFRESH_DELAY_MS = 1200

const QUESTION =
  '▶ Run now will queue the routine and fire its output destination when complete. Continue?'

/** Store for the runs of routines that the user has started from the dashboard. */
export function createRoutineRunStore(dashboard: Dashboard) {
  const { getState, setState, subscribe } = createStore<Runs>(() => ({}))
  /** Only replaces the run of this routine, because `setState` merges. */
  const setRoutineRunState = (id: number, run: Partial<Run>) =>
    setState({ [id]: { isRunning: false, message: '', isError: false, ...run } })

  async function start({ id, status, trigger_type }: PinnedRoutine) {
    if (getState()[id]?.isRunning) return
    if (status !== 'active' || trigger_type !== 'manual') {
      const message = 'Only active manual Routines can run from the Dashboard.'
      setRoutineRunState(id, { message, isError: true })
      return
    }
    if (!confirmAction(QUESTION)) return
    setRoutineRunState(id, { isRunning: true })
    try {
      const message = await queueRoutineRun(id)
      setRoutineRunState(id, { message: message || 'Run queued.' })
      setTimeout(() => void dashboard.refresh(), REFRESH_DELAY_MS)
    } catch (failure) {
      setRoutineRunState(id, { message: getErrorMessage(failure), isError: true })
    }
  }

  async function queueRoutineRun(id: number): Promise<string> {
    const { findings } = getDashboardSection(dashboard.getState().sections, 'routines')
    const latestFindingId = findings.find((finding) => finding.routine_id === id)?.id
    const { message } = await idempotentRequest.create(path`/api/routines/${id}/test-run`, {
      form: new URLSearchParams({ _token: csrfToken() }),
      // Identifies a retry: if a response was lost, the next click repeats the same request, so that
      // the routine doesn't run twice. Once the routine has a new finding, a click starts another
      // run.
      identity: [latestFindingId],
      read: object({ message: text }),
    })
    return message
  }

  return { getState, subscribe, start }
}
