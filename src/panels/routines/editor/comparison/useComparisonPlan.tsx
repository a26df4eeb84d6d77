import { useState } from 'react'
import type { Unsaved } from '../../../../kit/data/index.ts'
import { useAbortOnUnmount } from './useAbortOnUnmount.ts'
import type { RoutineStore } from '../createRoutineStore.ts'
import {
  createComparisonRequest,
  loadComparisonPlan,
  createComparisonRoutine,
  type ComparisonRequest,
  type ComparisonPlan,
} from './comparisonRequests.ts'
import {
  describeComparisonProgress,
  readComparisonBuild,
  type ComparisonBuild,
} from './comparisonProgress.ts'
import { ComparisonPlanDialog } from './ComparisonPlanDialog.tsx'

interface ComparisonPlanOptions {
  routineStore: RoutineStore
  personaName: string
  /** From the panel's `useUnsavedWorkTracker`. */
  trackSave: Unsaved['trackSave']
  onCreated: () => void
}

/**
 * Creates a routine that compares documents, in two steps: the service reads the documents and
 * plans the comparison. Then the user confirms the plan in a dialog.
 */
export function useComparisonPlan(options: ComparisonPlanOptions) {
  const { routineStore, personaName, trackSave, onCreated } = options
  /** Set during the first step. */
  const [planningProgress, setPlanningProgress] = useState<ComparisonBuild | null>(null)
  /** Set during the second step: the plan, and the request that it was made for. */
  const [planToConfirm, setPlanToConfirm] = useState<{
    plan: ComparisonPlan
    request: ComparisonRequest
  } | null>(null)
  const getAbortSignal = useAbortOnUnmount()

  async function loadPlan() {
    const request = createComparisonRequest(routineStore.getState().form)
    setPlanningProgress(readComparisonBuild({ state: 'queued' }))
    // If this fails, `runExclusively` shows the error in the editor.
    await routineStore.runExclusively(async () => {
      const plan = await loadComparisonPlan(request, setPlanningProgress, getAbortSignal())
      setPlanToConfirm({ plan, request })
    })
    setPlanningProgress(null)
  }

  async function createRoutine(request: ComparisonRequest) {
    const isCreated = await routineStore.runExclusively(async () => {
      // With `trackSave`, the app knows that the form is being saved if the user leaves now.
      await trackSave(() => createComparisonRoutine(request), routineStore.getState().form)
      routineStore.discard()
    })
    if (!isCreated) return
    setPlanToConfirm(null)
    onCreated()
  }

  return {
    loadPlan,
    isLoading: planningProgress !== null,
    progress: describeComparisonProgress(planningProgress),
    dialog: planToConfirm && (
      <ComparisonPlanDialog
        plan={planToConfirm.plan}
        routineStore={routineStore}
        personaName={personaName}
        onCreate={() => void createRoutine(planToConfirm.request)}
        onClose={() => setPlanToConfirm(null)}
      />
    ),
  }
}
