import { useActionRunner, usePollingWhileUpdating, type Loaded } from '../../../kit/data/index.ts'
import { useAnnounceStateChange, useToast } from '../../../kit/ui/index.ts'
import { isSnapshotRefreshing } from '../workspace/records.ts'
import { refreshPeopleViews, type PeopleData } from './people.ts'

/**
 * Refreshes these views: our service loads them from Zoho People again, and this hook polls until it
 * has finished. Screen readers then announce the result.
 */
export function usePeopleRefresh(dataLoad: Loaded<PeopleData>, viewIds: readonly string[]) {
  const { snapshots = {}, problem } = dataLoad.data ?? {}
  const toast = useToast()
  const action = useActionRunner()
  const polling = usePollingWhileUpdating(dataLoad.reload, {
    subject: 'people',
    isUpdating: Object.values(snapshots).some(isSnapshotRefreshing),
    everyMs: 5000,
  })
  const isUpdating = polling.isPolling || action.isBusy('refresh')
  const visibleProblem = polling.hasGivenUp || problem || action.getError('refresh')
  const hasViewError = viewIds.some((id) => snapshots[id]?.error_code)
  const resultText = hasViewError ? 'The last refresh didn’t finish.' : 'Refreshed.'
  useAnnounceStateChange(isUpdating, !isUpdating && !visibleProblem && resultText)
  return {
    action,
    isUpdating,
    refresh: () =>
      void action.run('refresh', async () => {
        const error = await refreshPeopleViews(viewIds)
        polling.resetCount()
        await dataLoad.reload()
        if (error) throw new Error(error)
        toast('Refresh queued. Saved results stay visible while each view updates.')
      }),
  }
}
