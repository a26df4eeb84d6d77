import {
  useActionRunner,
  usePoll,
  useRunWithAlertAfterLeaving,
} from '../../../../kit/data/index.ts'
import type { CleanupBatchRequest } from './batch.ts'
import {
  isCleanupRunning,
  prepareCleanupBatch,
  sendCleanupCommand,
  startCleanupScan,
  type CleanupCommand,
  type CleanupDetail,
  type CleanupRun,
  type CleanupScan,
} from './cleanup.ts'
import type { CleanupSelection } from './useCleanupSelection.ts'

export type CleanupActions = ReturnType<typeof useCleanupActions>

/**
 * The user's actions for the selected cleanup. Each shows the cleanup that the service returns. Also
 * reloads the cleanup while it's running.
 */
export function useCleanupActions(
  inboxUuid: string,
  { cleanups, detail, showUpdatedCleanup }: CleanupSelection,
) {
  const selectedCleanup = detail.data?.run
  const action = useActionRunner()
  const runWithAlert = useRunWithAlertAfterLeaving()

  const reloadCleanups = async () => {
    await detail.reload()
    // Reload the list after `detail`, because polling stops once `detail` says that the cleanup has
    // finished. A list that was loaded earlier could still show the cleanup as running.
    await cleanups.reload()
  }
  usePoll(reloadCleanups, {
    everyMs: 6000,
    enabled: isCleanupRunning(selectedCleanup?.status) && !action.busy,
  })

  const runAndShowCleanup = (name: string, sendRequest: () => Promise<CleanupDetail>) =>
    void action.run(name, async () => {
      showUpdatedCleanup(await sendRequest())
      await cleanups.reload()
    })

  return {
    action,
    refresh: () => void action.run('refresh', reloadCleanups),
    startScan: (scan: CleanupScan) =>
      runAndShowCleanup('scan', () => startCleanupScan(inboxUuid, scan)),
    prepareBatch: (cleanup: CleanupRun, batch: CleanupBatchRequest) =>
      runAndShowCleanup('prepare', () => prepareCleanupBatch(cleanup, batch)),
    /** Pauses, resumes or cancels the cleanup, or approves or restores its moves. */
    sendCommand(command: CleanupCommand) {
      if (!selectedCleanup) return
      runAndShowCleanup(command, () =>
        runWithAlert(`Cleanup of ${selectedCleanup.folder_label}`, () =>
          sendCleanupCommand(selectedCleanup, command),
        ),
      )
    },
  }
}
