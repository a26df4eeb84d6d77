import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { useHome } from '../../useHome.ts'
import type { Preferences } from '../records.ts'
import { reloadDashboardPreferences, saveDashboardPreferences } from '../requests.ts'

interface SaveOptions {
  /** Returns the message to show after the save. `saved` is undefined if the response is empty. */
  getNotice: (saved: Preferences | undefined) => string
  /** Message for failures that the service doesn't explain. */
  errorMessage?: string
}

/** Saves the dashboard's preferences, and holds the notice or error to show afterwards. */
export function useDashboardRequests() {
  const { dashboard } = useHome()
  const [notice, setNotice] = useState('')
  const action = useActionRunner()

  return {
    notice,
    /** Error of the last action. */
    error: action.error,
    isActionRunning: action.busy,
    /** Runs an action, unless another one is running: `run` ignores calls with the same name. */
    runAction: (work: () => Promise<void>) => action.run('apply', work),
    /** Saves preferences and shows them on the dashboard. */
    async savePreferences(body: Record<string, unknown>, { getNotice, errorMessage }: SaveOptions) {
      const saved = await saveDashboardPreferences(dashboard, body, errorMessage)
      await reloadDashboardPreferences(dashboard)
      setNotice(getNotice(saved))
      // Refresh the dashboard, because newly selected modules may need data that hasn't been loaded
      // yet.
      void dashboard.refresh()
    },
    /** Shows an error that explains why something can't be selected. */
    showError: (reason: string) =>
      // The dialog displays the error of the last failed action, so run one that fails.
      action.run('refuse', () => {
        throw new Error(reason)
      }),
    clearNoticeAndError() {
      setNotice('')
      action.clearError()
    },
  }
}
