import { useState } from 'react'
import { confirmAction } from '../../../kit/ui/index.ts'
import { createRoutineStore, type RoutineStore } from './createRoutineStore.ts'

export const LEAVE_QUESTION = 'Discard unsaved Routine changes?'

interface OpenRoutinesOptions {
  /** Id of the routine with which the editor opens, or null to create one. */
  routineId: number | null
  isComparing: boolean
  /** Closes the editor, or returns to the panel from which it was opened. */
  leaveEditor: () => void
}

/**
 * Holds the stores of the routines that are open in the editor. There are several if the user has
 * opened a routine from a step that runs it. It then covers the routine with this step, which keeps
 * its unsaved changes.
 */
export function useOpenRoutines({ routineId, isComparing, leaveEditor }: OpenRoutinesOptions) {
  /** In the order in which they were opened. The last one is visible. */
  const [openStores, setOpenStores] = useState(() => [createRoutineStore(routineId, isComparing)])
  /** Scroll positions of the open routines, by their `getScrollKey`. */
  const [scrollPositions] = useState(() => new Map<string, number>())
  const visibleIndex = openStores.length - 1
  const visibleStore = openStores.at(-1)!
  const coveredStores = openStores.slice(0, visibleIndex)
  const previousStore = coveredStores.at(-1)

  /**
   * Closes all routines that cover this one. If they have unsaved changes, first asks whether to
   * discard them.
   */
  function returnToRoutine(coveredStore: RoutineStore) {
    const keptCount = openStores.indexOf(coveredStore) + 1
    const hasUnsavedChanges = openStores.slice(keptCount).some((store) => store.isDirty())
    if (hasUnsavedChanges && !confirmAction(LEAVE_QUESTION)) return
    setOpenStores(openStores.slice(0, keptCount))
  }

  return {
    openStores,
    visibleStore,
    coveredStores,
    returnToRoutine,
    /** The panel's back link to the previous routine. Undefined if the visible one was opened first. */
    backLink: previousStore && {
      backLabel: `Back to ${previousStore.getName()}`,
      onBack: () => returnToRoutine(previousStore),
    },
    scrollPositions,
    scrollKey: getScrollKey(visibleIndex),

    openRoutine(id: number) {
      if (openStores.some((store) => store.getState().id === id)) return
      // Another routine may have been open at this position before.
      scrollPositions.delete(getScrollKey(visibleIndex + 1))
      setOpenStores([...openStores, createRoutineStore(id)])
    },
    /** Returns to the previous routine. If there is none, leaves the editor. */
    discardAndLeaveVisibleRoutine() {
      visibleStore.discard()
      if (previousStore) setOpenStores(coveredStores)
      else leaveEditor()
    },
  }
}

const getScrollKey = (index: number) => `routine ${index}`
