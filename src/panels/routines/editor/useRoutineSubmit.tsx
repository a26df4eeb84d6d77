import { useEffect, useRef, useState, type ReactNode } from 'react'
import { useFocusFirstError, type Unsaved, useStore } from '../../../kit/data/index.ts'
import { confirmAction } from '../../../kit/ui/index.ts'
import { RequestError } from '../../../lib/http.ts'
import {
  getComparedDocumentsError,
  conformanceProgressText,
  getDocumentReviewRequestBody,
  loadDocumentReviewPlan,
  readBuildProgress,
  startConformanceRoutine,
  type ConformanceBuild,
  type ConformanceRequest,
  type ReviewPlan,
} from './comparison/conformance.ts'
import { ReviewPlanDialog } from './comparison/ReviewPlanDialog.tsx'
import type { EditedRoutine } from './createEditedRoutineStore.ts'
import type { RoutineEditForm } from './form.ts'
import { shouldReviewStepsBeforeSave } from './drift/drift.ts'
import { PlanDriftDialog } from './drift/PlanDriftDialog.tsx'
import { MAX_STEPS_WITHOUT_CONFIRMATION } from './save.ts'

interface SubmitOptions {
  edited: EditedRoutine
  personaName: string
  /** `save` of the panel's `useUnsavedWorkTracker`, which keeps track of unsaved input. */
  trackSave: Unsaved['save']
  onSaved: (isCreated: boolean) => void
}

interface Save {
  sent: RoutineEditForm
  end: Promise<boolean>
}

interface Preview {
  request: ConformanceRequest
  plan: ReviewPlan
}

/**
 * Handles a click on the editor's main button: validates the form, asks for a review if needed, and
 * saves.
 */
export function useRoutineSubmit({ edited, personaName, trackSave, onSaved }: SubmitOptions) {
  /**
   * The routine as it was when the user clicked the save button. Set while the user reviews the
   * suggested changes to its steps.
   */
  const [pendingReview, setPendingReview] = useState<{
    routine: EditedRoutine
    form: RoutineEditForm
  } | null>(null)
  const [build, setBuild] = useState<ConformanceBuild | null>(null)
  const [preview, setPreview] = useState<Preview | null>(null)
  const id = useStore(edited, (state) => state.id)
  const saving = useStore(edited, (state) => state.saving)
  const error = useStore(edited, (state) => state.error)
  const firstError = useFocusFirstError(() => {})
  /** Pending saves by routine. */
  const [pendingSaves] = useState(() => new Map<EditedRoutine, Save>())
  const abortOnUnmount = useRef(new AbortController())
  useEffect(() => {
    const controller = new AbortController()
    abortOnUnmount.current = controller
    return () => controller.abort()
  }, [])

  async function confirmAndSaveRoutine() {
    if (edited.getState().hasUnloadedPlan && !(await edited.runSave(edited.loadAppliedPlan))) return
    const { id: before, form: sent } = edited.getState()
    const count = sent.steps.length
    const isLarge =
      sent.shape === 'multi' &&
      !sent.is_conformance_recipe &&
      count > MAX_STEPS_WITHOUT_CONFIRMATION
    if (
      isLarge &&
      !confirmAction(`This proposal has ${count} steps. Confirm you want a routine this large.`)
    )
      return
    const end = edited.runSave(() => trackSave(edited.save, sent))
    pendingSaves.set(edited, { sent, end })
    const isSaved = await end
    pendingSaves.delete(edited)
    if (isSaved) onSaved(before === null)
  }

  /**
   * Handles another click on the save button while a save is pending. Once that save has ended,
   * saves the edits that were made since the first click. Without such edits, it was a double click
   * and is ignored.
   */
  async function saveEditsMadeDuringSave(latestForm: RoutineEditForm) {
    const current = pendingSaves.get(edited)
    if (!current || latestForm === current.sent) return
    const saveRemainingEdits = async () => {
      if ((await current.end) && edited.isDirty()) await validateAndSubmitRoutine()
      // Throw an error so that the edits still count as unsaved. The reason is already displayed,
      // and the code "aborted" prevents a second error message.
      if (edited.isDirty()) throw new RequestError('Some changes weren’t saved.', 'aborted')
    }
    await trackSave(saveRemainingEdits, latestForm).catch(() => {})
  }

  async function loadAndShowDocumentReviewPlan() {
    const documentsError = getComparedDocumentsError(edited.getState().form.compare_docs)
    if (documentsError) return edited.showErrors(documentsError, { compare_docs: documentsError })
    const request = getDocumentReviewRequestBody(edited.getState().form)
    setBuild(readBuildProgress({ state: 'queued' }))
    await edited.runSave(async () => {
      const plan = await loadDocumentReviewPlan(request, setBuild, abortOnUnmount.current.signal)
      setPreview({ request, plan })
    })
    setBuild(null)
    return undefined
  }

  async function createComparisonRoutine({ request }: Preview) {
    const isCreated = await edited.runSave(async () => {
      await trackSave(() => startConformanceRoutine(request), edited.getState().form)
      edited.discard()
    })
    if (!isCreated) return
    setPreview(null)
    onSaved(true)
  }

  async function validateAndSubmitRoutine(): Promise<void> {
    const { id: known, form: typed, saved, reviewedTask, ...state } = edited.getState()
    if (state.saving) return saveEditsMadeDuringSave(typed)
    if (state.uploads.length > 0 || state.isDictating) return
    edited.clearError()
    firstError.rememberSubmittedForm()
    if (firstError.reportIncompleteField()) return undefined
    if (!typed.name.trim())
      return edited.showErrors('Routine name is required.', { name: 'Routine name is required.' })
    if (typed.routine_mode === 'compare') return void loadAndShowDocumentReviewPlan()
    if (!typed.taskDescription.trim())
      return edited.showErrors(`The “What should ${personaName} do?” field is required.`, {
        system_prompt: `Describe what you want ${personaName} to do.`,
      })
    if (shouldReviewStepsBeforeSave(known, typed, saved, reviewedTask))
      return setPendingReview({ routine: edited, form: typed })
    return confirmAndSaveRoutine()
  }

  let dialog: ReactNode = null
  if (pendingReview?.routine === edited && id)
    dialog = (
      <PlanDriftDialog
        routineId={id}
        description={pendingReview.form.taskDescription}
        steps={pendingReview.form.steps}
        personaName={personaName}
        onClose={() => setPendingReview(null)}
        onApplied={async (hasChanges) => {
          edited.markStepsReviewed(pendingReview.form.taskDescription, hasChanges)
          if (hasChanges) await edited.loadAppliedPlan()
          setPendingReview(null)
          void confirmAndSaveRoutine()
        }}
      />
    )
  else if (preview)
    dialog = (
      <ReviewPlanDialog
        plan={preview.plan}
        personaName={personaName}
        isCreating={saving}
        error={error}
        onCreate={() => void createComparisonRoutine(preview)}
        onClose={() => setPreview(null)}
      />
    )
  return {
    submit: validateAndSubmitRoutine,
    dialog,
    isPreviewing: build !== null,
    progress: conformanceProgressText(build),
    stage: pendingReview ? 'review_changes' : preview ? 'preview' : 'configuration',
  }
}
