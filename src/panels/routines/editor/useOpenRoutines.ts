import { useState } from 'react'
import { confirmAction } from '../../../kit/ui/index.ts'
import { createRoutineStore, type RoutineStore } from './createRoutineStore.ts'

export const LEAVE_QUESTION = 'Discard unsaved Routine changes?'

/**
 * The routines that are open in the editor. There are several if the user has opened a routine from
 * a step that runs it. It then covers the routine with this step, which keeps its unsaved changes.
 */
export function useOpenRoutines(routineId: number | null, isComparing: boolean) {
  /** In the order in which they were opened. The last one is visible. */
  const [openRoutines, setOpenRoutines] = useState(() => [
    createRoutineStore(routineId, isComparing),
  ])
  /** Scroll positions of the open routines, by their `getScrollKey`. */
  const [scrollPositions] = useState(() => new Map<string, number>())
  const visibleIndex = openRoutines.length - 1
  const coveredRoutines = openRoutines.slice(0, visibleIndex)

  return {
    openRoutines,
    visibleRoutine: openRoutines.at(-1)!,
    coveredRoutines,
    scrollPositions,
    scrollKey: getScrollKey(visibleIndex),

    openRoutine(id: number) {
      if (openRoutines.some((routine) => routine.getState().id === id)) return
      // Another routine may have been open at this position before.
      scrollPositions.delete(getScrollKey(visibleIndex + 1))
      setOpenRoutines([...openRoutines, createRoutineStore(id)])
    },
    closeVisibleRoutine: () => setOpenRoutines(coveredRoutines),
    /**
     * Closes all routines that cover this one. If they have unsaved changes, first asks whether to
     * discard them.
     */
    returnToRoutine(coveredRoutine: RoutineStore) {
      const keptCount = openRoutines.indexOf(coveredRoutine) + 1
      const hasUnsavedChanges = openRoutines.slice(keptCount).some((routine) => routine.isDirty())
      if (hasUnsavedChanges && !confirmAction(LEAVE_QUESTION)) return
      setOpenRoutines(openRoutines.slice(0, keptCount))
    },
  }
}

const getScrollKey = (index: number) => `routine ${index}`
