import { useState } from 'react'
import type { Loaded } from '../../../kit/data/index.ts'
import type { RoutineRunHistory } from './runs.ts'

/**
 * Returns the last loaded history of the routine. Keeps the routine's name and buttons on screen
 * when a search fails.
 */
export function useLastLoadedHistory(
  routineId: number,
  { data: history, isPreviousData }: Loaded<RoutineRunHistory>,
): RoutineRunHistory | undefined {
  const [lastLoaded, setLastLoaded] = useState<{
    routineId: number
    history: RoutineRunHistory
  } | null>(null)
  // While a search is loading, `history` is the previous one. If the search fails, it's undefined.
  const isNewlyLoaded = history && !isPreviousData && history !== lastLoaded?.history
  // React allows setting the state during a render, and then renders again immediately.
  if (isNewlyLoaded) setLastLoaded({ routineId, history })
  return lastLoaded?.routineId === routineId ? lastLoaded.history : undefined
}
