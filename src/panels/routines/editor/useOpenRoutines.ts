import { useState } from 'react'
import { confirmAction } from '../../../kit/ui/index.ts'
import { createRoutineStore, type RoutineStore } from './createRoutineStore.ts'

export const LEAVE_QUESTION = 'Discard unsaved Routine changes?'

/**
 * Holds the stores of the routines that are open in the editor. There are several if the user has
 * opened a routine from a step that runs it. It then covers the routine with this step, which keeps
 * its unsaved changes.
 */
export function useOpenRoutines(routineId: number | null, isComparing: boolean) {
  /** In the order in which they were opened. The last one is visible. */
  const [openStores, setOpenStores] = useState(() => [createRoutineStore(routineId, isComparing)])
  /** Scroll positions of the open routines, by their `getScrollKey`. */
  const [scrollPositions] = useState(() => new Map<string, number>())
  const visibleIndex = openStores.length - 1
  const coveredStores = openStores.slice(0, visibleIndex)

  return {
    openStores,
    visibleStore: openStores.at(-1)!,
    coveredStores,
    scrollPositions,
    scrollKey: getScrollKey(visibleIndex),

    openRoutine(id: number) {
      if (openStores.some((store) => store.getState().id === id)) return
      // Another routine may have been open at this position before.
      scrollPositions.delete(getScrollKey(visibleIndex + 1))
      setOpenStores([...openStores, createRoutineStore(id)])
    },
    closeVisibleRoutine: () => setOpenStores(coveredStores),
    /**
     * Closes all routines that cover this one. If they have unsaved changes, first asks whether to
     * discard them.
     */
    returnToRoutine(coveredStore: RoutineStore) {
      const keptCount = openStores.indexOf(coveredStore) + 1
      const hasUnsavedChanges = openStores.slice(keptCount).some((store) => store.isDirty())
      if (hasUnsavedChanges && !confirmAction(LEAVE_QUESTION)) return
      setOpenStores(openStores.slice(0, keptCount))
    },
  }
}

const getScrollKey = (index: number) => `routine ${index}`
