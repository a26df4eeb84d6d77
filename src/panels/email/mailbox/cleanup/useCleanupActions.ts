import {
  useActionRunner,
  usePoll,
  useRunWithAlertAfterLeaving,
} from '../../../../kit/data/index.ts'
import { path } from '../../../../lib/urls.ts'
import type { CleanupBatch } from './batch.ts'
import {
  changeCleanupState,
  isCleanupRunning,
  postCleanupRequest,
  type CleanupDetail,
  type CleanupRun,
  type Control,
} from './cleanup.ts'
import type { SelectedCleanup } from './useSelectedCleanup.ts'

/**
 * The user's actions for the selected cleanup. Each shows the cleanup that the service returns. Also
 * reloads the cleanup while it's running.
 */
export function useCleanupActions({ cleanups, detail, showUpdatedCleanup }: SelectedCleanup) {
  const run = detail.data?.run
  const action = useActionRunner()
  const runWithAlert = useRunWithAlertAfterLeaving()

  const reloadCleanups = async () => {
    await detail.reload()
    // Reload the list after `detail`, because polling stops once `detail` says that the cleanup has
    // finished. A list that was loaded earlier could still show the cleanup as running.
    await cleanups.reload()
  }
  usePoll(reloadCleanups, { everyMs: 6000, enabled: isCleanupRunning(run?.status) && !action.busy })

  const runAndShowCleanup = (name: string, sendRequest: () => Promise<CleanupDetail>) =>
    void action.run(name, async () => {
      showUpdatedCleanup(await sendRequest())
      await cleanups.reload()
    })

  return {
    action,
    refresh: () => void action.run('refresh', reloadCleanups),
    startScan: (sendRequest: () => Promise<CleanupDetail>) =>
      runAndShowCleanup('scan', sendRequest),
    /** Sends the selected emails to the service, which then asks the user to approve moving them. */
    prepareBatch: ({ id, review_token }: CleanupRun, batch: CleanupBatch) =>
      runAndShowCleanup('prepare', () =>
        postCleanupRequest(path`/cleanup/${id}/prepare`, { review_token, ...batch }),
      ),
    /** Pauses, resumes or cancels the cleanup, or approves or restores its moves. */
    controlCleanup(control: Control) {
      if (!run) return
      runAndShowCleanup(control, () =>
        runWithAlert(`Cleanup of ${run.folder_label}`, () => changeCleanupState(run, control)),
      )
    },
  }
}
