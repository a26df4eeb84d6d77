import { useEffect, useRef, useState } from 'react'
import { useStore, type Unsaved } from '../../../../kit/data/index.ts'
import type { EditedRoutine } from '../createEditedRoutineStore.ts'
import {
  conformanceProgressText,
  getComparedDocumentsError,
  getDocumentReviewRequestBody,
  loadDocumentReviewPlan,
  readBuildProgress,
  startConformanceRoutine,
  type ConformanceBuild,
  type ConformanceRequest,
  type ReviewPlan,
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
 * comparison "conformance" or "document review".
 */
export function useComparisonPlan(options: ComparisonPlanOptions) {
  const { edited, personaName, trackSave, onCreated } = options
  /** Progress of the service while it's preparing the plan. */
  const [planningProgress, setPlanningProgress] = useState<ConformanceBuild | null>(null)
  /** The plan that the user is asked to confirm, and the request that it was prepared for. */
  const [plannedComparison, setPlannedComparison] = useState<{
    request: ConformanceRequest
    plan: ReviewPlan
  } | null>(null)
  const saving = useStore(edited, (state) => state.saving)
  const error = useStore(edited, (state) => state.error)
  const abortOnUnmount = useRef(new AbortController())
  useEffect(() => {
    const controller = new AbortController()
    abortOnUnmount.current = controller
    return () => controller.abort()
  }, [])

  async function loadPlan() {
    const { form } = edited.getState()
    const documentsError = getComparedDocumentsError(form.compare_docs)
    if (documentsError) {
      edited.showErrors(documentsError, { compare_docs: documentsError })
      return
    }
    const request = getDocumentReviewRequestBody(form)
    setPlanningProgress(readBuildProgress({ state: 'queued' }))
    await edited.runExclusively(async () => {
      const plan = await loadDocumentReviewPlan(
        request,
        setPlanningProgress,
        abortOnUnmount.current.signal,
      )
      setPlannedComparison({ request, plan })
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
        isCreating={saving}
        error={error}
        onCreate={() => void createComparisonRoutine(plannedComparison.request)}
        onClose={() => setPlannedComparison(null)}
      />
    ),
  }
}
