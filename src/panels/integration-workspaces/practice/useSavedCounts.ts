import { useActionRunner, useLoad, usePollingWhileUpdating } from '../../../kit/data/index.ts'
import { useToast } from '../../../kit/ui/index.ts'
import { isSnapshotRefreshing, type WorkspaceRequests } from '../workspace/records.ts'
import type { PracticeProvider } from './practice.ts'

/**
 * ID under which our service saves how many records there are. It never saves the records
 * themselves.
 */
export const SAVED_COUNTS_SCOPE = 'overview'

export type SavedCounts = ReturnType<typeof useSavedCounts>

/** Loads the saved counts of records, which also contain the connection's status and settings. */
export function useSavedCounts(provider: PracticeProvider, requests: WorkspaceRequests) {
  const action = useActionRunner()
  const toast = useToast()
  const load = useLoad(['saved practice counts', provider], (signal) =>
    requests.loadSnapshot({ scope: SAVED_COUNTS_SCOPE }, signal),
  )
  const polling = usePollingWhileUpdating(load.reload, {
    subject: SAVED_COUNTS_SCOPE,
    isUpdating: load.data !== undefined && isSnapshotRefreshing(load.data),
  })
  return {
    load,
    snapshot: load.data,
    action,
    isConnected: load.data?.connected ?? false,
    refresh: () =>
      void action.run('refresh', async () => {
        await requests.refresh(SAVED_COUNTS_SCOPE)
        polling.resetCount()
        toast('Refresh queued. The saved counts will update when it’s done.')
        await load.reload()
      }),
  }
}
