import { useState } from 'react'
import type { Unsaved } from '../../../../kit/data/index.ts'
import { useAbortOnUnmount } from './useAbortOnUnmount.ts'
import type { EditedRoutine } from '../createEditedRoutineStore.ts'
import {
  getConformanceRequest,
  loadConformancePlan,
  startConformanceRoutine,
  type ConformanceRequest,
  type ConformancePlan,
} from './conformance.ts'
import {
  conformanceProgressText,
  readConformanceBuild,
  type ConformanceBuild,
} from './conformanceProgress.ts'
import { ReviewPlanDialog } from './ReviewPlanDialog.tsx'

interface ComparisonPlanOptions {
  edited: EditedRoutine
  personaName: string
  /** `save` of the panel's `useUnsavedWorkTracker`, which keeps track of unsaved input. */
  trackSave: Unsaved['trackSave']
  onCreated: () => void
}

/**
 * Creates a routine that compares documents, in two steps: the service reads the documents and
 * plans the comparison. Then the user confirms the plan in a dialog.
 */
export function useComparisonPlan(options: ComparisonPlanOptions) {
  const { edited, personaName, trackSave, onCreated } = options
  /** Set during the first step. */
  const [planningProgress, setPlanningProgress] = useState<ConformanceBuild | null>(null)
  /** Set during the second step: the plan, and the request that it was made for. */
  const [planToConfirm, setPlanToConfirm] = useState<{
    plan: ConformancePlan
    request: ConformanceRequest
  } | null>(null)
  const getAbortSignal = useAbortOnUnmount()

  async function loadPlan() {
    const request = getConformanceRequest(edited.getState().form)
    setPlanningProgress(readConformanceBuild({ state: 'queued' }))
    // If this fails, `runExclusively` shows the error in the editor.
    await edited.runExclusively(async () => {
      const plan = await loadConformancePlan(request, setPlanningProgress, getAbortSignal())
      setPlanToConfirm({ plan, request })
    })
    setPlanningProgress(null)
  }

  async function createRoutine(request: ConformanceRequest) {
    const isCreated = await edited.runExclusively(async () => {
      // With `trackSave`, the app knows that the form is being saved if the user leaves now.
      await trackSave(() => startConformanceRoutine(request), edited.getState().form)
      edited.discard()
    })
    if (!isCreated) return
    setPlanToConfirm(null)
    onCreated()
  }

  return {
    loadPlan,
    isLoading: planningProgress !== null,
    progress: conformanceProgressText(planningProgress),
    dialog: planToConfirm && (
      <ReviewPlanDialog
        plan={planToConfirm.plan}
        edited={edited}
        personaName={personaName}
        onCreate={() => void createRoutine(planToConfirm.request)}
        onClose={() => setPlanToConfirm(null)}
      />
    ),
  }
}
