import { useActionRunner, useLoad, usePollingWhileUpdating } from '../../../kit/data/index.ts'
import { useToast } from '../../../kit/ui/index.ts'
import { isSnapshotRefreshing } from '../workspace/records.ts'
import type { WorkspaceRequests } from '../workspace/requests.ts'
import type { PracticeProvider } from './practice.ts'

/**
 * ID under which our service saves how many records there are. It never saves the records
 * themselves.
 */
export const SAVED_OVERVIEW_ID = 'overview'

export type SavedOverview = ReturnType<typeof useSavedOverview>

/** Loads the saved counts of records, which also contain the connection's status and settings. */
export function useSavedOverview(provider: PracticeProvider, requests: WorkspaceRequests) {
  const action = useActionRunner()
  const toast = useToast()
  const load = useLoad(['saved practice counts', provider], (signal) =>
    requests.loadSnapshot({ scope: SAVED_OVERVIEW_ID }, signal),
  )
  const polling = usePollingWhileUpdating(load.reload, {
    subject: SAVED_OVERVIEW_ID,
    isUpdating: load.data !== undefined && isSnapshotRefreshing(load.data),
  })
  return {
    load,
    action,
    isConnected: load.data?.connected ?? false,
    refresh: () =>
      void action.run('refresh', async () => {
        await requests.refresh(SAVED_OVERVIEW_ID)
        polling.resetCount()
        toast('Refresh queued. The saved counts will update when it’s done.')
        await load.reload()
      }),
  }
}
