import { flag, list, object, text, toObjectOrEmpty } from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { csrfToken } from '../../lib/session.ts'
import { path } from '../../lib/urls.ts'
import { awaitWithErrorPrefix, request, requireOk } from './request.ts'

export const loadRunningRoutineRuns = (signal: AbortSignal) =>
  request('/inflight-status', {
    signal,
    read: object({
      ok: flag,
      /** Changes whenever the list of routines has changed. */
      version_stamp: text,
      in_flight: list(toObjectOrEmpty),
    }),
  })

const idempotentRequest = createIdempotentClient(request)

interface StartRunOptions {
  /** Whether to only test the routine. */
  isDryRun: boolean
  /**
   * Number of runs that the user sees. If it is still the same after a request without a response,
   * another click repeats that request instead of starting a second run.
   */
  knownRunCount: number | null
}

/** Starts a run or a dry test, and returns a message for the user. */
export async function startRoutineRun(
  routineId: number,
  { isDryRun, knownRunCount }: StartRunOptions,
): Promise<string> {
  const form = new URLSearchParams({ ...(isDryRun && { dry_run: '1' }), _token: csrfToken() })
  const { message } = await idempotentRequest.create(path`/${routineId}/test-run`, {
    form,
    identity: [isDryRun, knownRunCount],
    isSuccess: ({ error }) => !error,
    read: object({ message: text }),
  })
  return message || (isDryRun ? 'Dry test queued.' : 'Run queued.')
}

export const cancelRun = (runId: number) =>
  awaitWithErrorPrefix(
    'Could not cancel',
    request(path`/runs/${runId}/cancel`, {
      method: 'POST',
      treats404AsSuccess: true,
      fallbackMessage: (status) => `Cancel failed (HTTP ${status})`,
    }),
  )

export const RUN_QUESTION =
  '▶ Run now will queue the routine and fire its output destination when complete. Continue?'
export const CANCEL_QUESTION = 'Stop this run? Usually halts within 5-15 seconds.'

/** Users know archiving as "Delete." Archived results and runs are only hidden. */
export const setRoutineResultArchived = (memoryId: number, isArchived: boolean) =>
  archiveOrUnarchiveItem(path`/findings/${memoryId}`, isArchived)
export const setRunArchived = (runId: number, isArchived: boolean) =>
  archiveOrUnarchiveItem(path`/runs/${runId}`, isArchived)

function archiveOrUnarchiveItem(address: string, shouldArchive: boolean) {
  const action = shouldArchive ? 'archive' : 'unarchive'
  return request(`${address}/${action}`, {
    method: 'POST',
    ...requireOk,
    fallbackMessage: (status) => `Could not ${action} (HTTP ${status}).`,
  })
}
