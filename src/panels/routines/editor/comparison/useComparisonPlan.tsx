import { useEffect, useRef, useState } from 'react'
import { useStore, type Unsaved } from '../../../../kit/data/index.ts'
import type { EditedRoutine } from '../createEditedRoutineStore.ts'
import {
  conformanceProgressText,
  getComparedDocumentsError,
  getConformanceRequest,
  loadConformancePlan,
  readConformanceBuild,
  startConformanceRoutine,
  type ConformanceBuild,
  type ConformanceRequest,
  type ConformancePlan,
} from './conformance.ts'
import { ReviewPlanDialog } from './ReviewPlanDialog.tsx'

interface ComparisonPlanOptions {
  edited: EditedRoutine
  personaName: string
  /** `save` of the panel's `useUnsavedWorkTracker`, which keeps track of unsaved input. */
  trackSave: Unsaved['save']
  onCreated: () => void
}

/**
 * Creates a routine that compares documents, in two steps: the service reads the documents and
 * plans the comparison. Then the user confirms the plan in a dialog. The service calls such a
 * comparison "conformance".
 */
export function useComparisonPlan(options: ComparisonPlanOptions) {
  const { edited, personaName, trackSave, onCreated } = options
  /** Progress of the service while it's preparing the plan. */
  const [planningProgress, setPlanningProgress] = useState<ConformanceBuild | null>(null)
  /** The plan that the user is asked to confirm, and the request that it was prepared for. */
  const [plannedComparison, setPlannedComparison] = useState<{
    request: ConformanceRequest
    plan: ConformancePlan
  } | null>(null)
  const isRequestRunning = useStore(edited, (state) => state.saving)
  const error = useStore(edited, (state) => state.error)
  const getAbortSignal = useAbortOnUnmount()

  async function loadPlan() {
    const { form } = edited.getState()
    const documentsError = getComparedDocumentsError(form.compare_docs)
    if (documentsError) {
      edited.showErrors(documentsError, { compare_docs: documentsError })
      return
    }
    const comparisonRequest = getConformanceRequest(form)
    setPlanningProgress(readConformanceBuild({ state: 'queued' }))
    // `runExclusively` shows errors in the editor.
    await edited.runExclusively(async () => {
      const plan = await loadConformancePlan(
        comparisonRequest,
        setPlanningProgress,
        getAbortSignal(),
      )
      setPlannedComparison({ request: comparisonRequest, plan })
    })
    setPlanningProgress(null)
  }

  async function createComparisonRoutine(request: ConformanceRequest) {
    const isCreated = await edited.runExclusively(async () => {
      await trackSave(() => startConformanceRoutine(request), edited.getState().form)
      edited.discard()
    })
    if (!isCreated) return
    setPlannedComparison(null)
    onCreated()
  }

  return {
    loadPlan,
    isLoading: planningProgress !== null,
    progress: conformanceProgressText(planningProgress),
    dialog: plannedComparison && (
      <ReviewPlanDialog
        plan={plannedComparison.plan}
        personaName={personaName}
        isCreating={isRequestRunning}
        error={error}
        onCreate={() => void createComparisonRoutine(plannedComparison.request)}
        onClose={() => setPlannedComparison(null)}
      />
    ),
  }
}

/** Returns a function that returns a signal, which is aborted when the component is unmounted. */
function useAbortOnUnmount(): () => AbortSignal {
  const latestController = useRef(new AbortController())
  useEffect(() => {
    // Fast Refresh runs effects again without remounting the component. The controller of the
    // previous run has been aborted then.
    const controller = new AbortController()
    latestController.current = controller
    return () => controller.abort()
  }, [])
  return () => latestController.current.signal
}
