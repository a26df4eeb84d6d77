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
  /** Scroll position of each open routine. The key is its place in `openRoutines`, from 1. */
  const [scrollPositions] = useState(() => new Map<string, number>())
  const coveredRoutines = openRoutines.slice(0, -1)

  return {
    openRoutines,
    visibleRoutine: openRoutines.at(-1)!,
    coveredRoutines,
    scrollPositions,
    scrollKey: `${openRoutines.length}`,

    openRoutine(id: number) {
      if (openRoutines.some((routine) => routine.getState().id === id)) return
      scrollPositions.delete(`${openRoutines.length + 1}`)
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
