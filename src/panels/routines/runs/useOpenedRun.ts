import { useState } from 'react'
import type { RoutineRun } from './runs.ts'

/** The run whose report is open instead of the list of runs. */
export function useOpenedRun(loadedRuns: readonly RoutineRun[]) {
  /**
   * The opened run as it was last loaded, or null if the list is displayed. The state contains the
   * whole run and not only its ID, because newer runs may push it off the loaded page of the list.
   */
  const [storedRun, setStoredRun] = useState<RoutineRun | null>(null)
  /** ID of the run that was opened last. It gets the focus when the user returns to the list. */
  const [lastOpenedId, setLastOpenedId] = useState<number | null>(null)

  const openedRun = loadedRuns.find(({ run_id }) => run_id === storedRun?.run_id) ?? storedRun
  // Keep the newest copy of the run. React allows setting the state during a render, and then
  // renders again immediately.
  if (openedRun !== storedRun) setStoredRun(openedRun)

  return {
    openedRun,
    lastOpenedId,
    openRun(run: RoutineRun) {
      setLastOpenedId(run.run_id)
      setStoredRun(run)
    },
    closeRun: () => setStoredRun(null),
    /** Returns to the list if this run is still open. */
    closeRunIfOpen: ({ run_id }: RoutineRun) =>
      setStoredRun((current) => (current?.run_id === run_id ? null : current)),
  }
}
