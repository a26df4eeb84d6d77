import { useState } from 'react'
import { useHome } from '../../useHome.ts'
import type { Preferences } from '../records.ts'
import { reloadDashboardPreferences, saveDashboardPreferences } from '../requests.ts'

export interface SaveMessages {
  /**
   * Message to show after the save, or a function that returns it. `saved` is undefined if the
   * response is empty.
   */
  successMessage?: string | ((saved: Preferences | undefined) => string) | undefined
  /** Message for failures that the service doesn't explain. */
  errorMessage?: string
}

/**
 * Returns a function that saves the dashboard's preferences, and the notice to show after a
 * successful save.
 */
export function useSavePreferences() {
  const { dashboard } = useHome()
  const [notice, setNotice] = useState('')

  /** Saves preferences and shows them on the dashboard. Rejects if saving fails. */
  async function savePreferences(
    body: Record<string, unknown>,
    { successMessage = 'Dashboard updated.', errorMessage }: SaveMessages,
  ): Promise<void> {
    const saved = await saveDashboardPreferences(dashboard, body, errorMessage)
    await reloadDashboardPreferences(dashboard)
    setNotice(typeof successMessage === 'string' ? successMessage : successMessage(saved))
    // Refresh the dashboard, because newly selected modules may need data that hasn't been loaded
    // yet.
    void dashboard.refresh()
  }
  return { savePreferences, notice, clearNotice: () => setNotice('') }
}
