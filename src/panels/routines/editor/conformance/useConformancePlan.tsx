import { useState } from 'react'
import type { Unsaved } from '../../../../kit/data/index.ts'
import { useAbortOnUnmount } from './useAbortOnUnmount.ts'
import type { RoutineStore } from '../createRoutineStore.ts'
import {
  createConformanceRequest,
  loadConformancePlan,
  startConformanceRoutine,
  type ConformanceRequest,
  type ConformancePlan,
} from './conformanceRequests.ts'
import {
  conformanceProgressText,
  QUEUED_BUILD,
  type ConformanceBuild,
} from './conformanceProgress.ts'
import { ReviewPlanDialog } from './ReviewPlanDialog.tsx'

interface ConformancePlanOptions {
  routineStore: RoutineStore
  personaName: string
  /** From the panel's `useUnsavedWorkTracker`. */
  trackSave: Unsaved['trackSave']
  onCreated: () => void
}

/**
 * Creates a routine that compares documents, which the service calls "conformance." There are two
 * steps: the service reads the documents and plans the comparison. Then the user confirms the plan
 * in a dialog.
 */
export function useConformancePlan(options: ConformancePlanOptions) {
  const { routineStore, personaName, trackSave, onCreated } = options
  /** Set during the first step. */
  const [planningProgress, setPlanningProgress] = useState<ConformanceBuild | null>(null)
  /** Set during the second step: the plan, and the request that it was made for. */
  const [planToConfirm, setPlanToConfirm] = useState<{
    plan: ConformancePlan
    request: ConformanceRequest
  } | null>(null)
  const getAbortSignal = useAbortOnUnmount()

  async function loadPlan() {
    const request = createConformanceRequest(routineStore.getState().form)
    setPlanningProgress(QUEUED_BUILD)
    // If this fails, `runExclusively` shows the error in the editor.
    await routineStore.runExclusively(async () => {
      const plan = await loadConformancePlan(request, setPlanningProgress, getAbortSignal())
      setPlanToConfirm({ plan, request })
    })
    setPlanningProgress(null)
  }

  async function createRoutine(request: ConformanceRequest) {
    const isCreated = await routineStore.runExclusively(async () => {
      // With `trackSave`, the app knows that the form is being saved if the user leaves now.
      await trackSave(() => startConformanceRoutine(request), routineStore.getState().form)
      // The service has everything that was entered, so it no longer counts as unsaved.
      routineStore.discard()
    })
    if (!isCreated) return
    setPlanToConfirm(null)
    onCreated()
  }

  return {
    loadPlan,
    isPlanLoading: planningProgress !== null,
    progressText: conformanceProgressText(planningProgress),
    dialog: planToConfirm && (
      <ReviewPlanDialog
        plan={planToConfirm.plan}
        routineStore={routineStore}
        personaName={personaName}
        onCreate={() => void createRoutine(planToConfirm.request)}
        onClose={() => setPlanToConfirm(null)}
      />
    ),
  }
}
