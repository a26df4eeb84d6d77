import type { Unsaved } from '../../../kit/data/index.ts'
import { confirmAction } from '../../../kit/ui/index.ts'
import { useConformancePlan } from './conformance/useConformancePlan.tsx'
import type { RoutineStore } from './createRoutineStore.ts'
import type { RoutineEditForm } from './form.ts'
import { shouldReviewStepsBeforeSave } from './drift/driftPlan.ts'
import { usePlanDriftReview } from './drift/usePlanDriftReview.tsx'
import { useRoutineSave } from './useRoutineSave.ts'
import { useRoutineValidation } from './useRoutineValidation.ts'

interface SubmitOptions {
  routineStore: RoutineStore
  personaName: string
  /** From the panel's `useUnsavedWorkTracker`. */
  trackSave: Unsaved['trackSave']
  onSaved: (isCreated: boolean) => void
}

/**
 * Handles a click on the editor's main button. After the form was validated, there are three cases:
 * - For a new comparison of documents, the user first confirms how they will be read.
 * - If the task of a routine with several steps has changed, the user first reviews the steps.
 * - Any other routine is saved immediately.
 */
export function useRoutineSubmit({ routineStore, personaName, trackSave, onSaved }: SubmitOptions) {
  const validateForm = useRoutineValidation(routineStore, personaName)
  const driftReview = usePlanDriftReview({
    routineStore,
    personaName,
    onReviewed: () => void saveRoutine(),
  })
  const conformance = useConformancePlan({
    routineStore,
    personaName,
    trackSave,
    onCreated: () => onSaved(true),
  })
  const { save, submitEditsAfterSave } = useRoutineSave(trackSave)

  async function submitRoutine(): Promise<void> {
    const { id, form, savedForm, reviewedTask, saving, uploads, isDictating } =
      routineStore.getState()
    if (saving) return submitEditsAfterSave(routineStore, submitRoutine)
    // The button is disabled then, but the user may have clicked it before, during another save.
    if (uploads.length > 0 || isDictating) return
    if (!validateForm(form)) return

    if (form.routine_mode === 'compare') void conformance.loadPlan()
    else if (shouldReviewStepsBeforeSave(id, form, savedForm, reviewedTask)) driftReview.start(form)
    else await saveRoutine()
  }

  async function saveRoutine() {
    // The service has changed the steps after a review, but loading them has failed. Saving the
    // form without them would undo these changes, so try again.
    const { hasUnloadedSteps } = routineStore.getState()
    if (hasUnloadedSteps && !(await routineStore.runExclusively(routineStore.loadChangedSteps)))
      return

    const { id: idBeforeSave, form } = routineStore.getState()
    if (!confirmStepCount(form)) return
    const isSaved = await save(routineStore)
    if (isSaved) onSaved(idBeforeSave === null)
  }

  function getStageForAssistant() {
    if (driftReview.isPending) return 'review_changes'
    return conformance.dialog ? 'preview' : 'configuration'
  }
  return {
    submit: submitRoutine,
    dialog: driftReview.dialog || conformance.dialog,
    isPlanLoading: conformance.isPlanLoading,
    progressText: conformance.progressText,
    stage: getStageForAssistant(),
  }
}

/** If a routine has more steps than this, the user has to confirm before it is saved. */
const MAX_STEPS_WITHOUT_CONFIRMATION = 12

/** Asks for confirmation if a routine has unusually many steps. */
function confirmStepCount({ steps, shape, is_conformance_recipe }: RoutineEditForm): boolean {
  // The service creates the steps of a comparison, so their number isn't the user's choice.
  if (shape !== 'multi' || is_conformance_recipe) return true
  if (steps.length <= MAX_STEPS_WITHOUT_CONFIRMATION) return true
  return confirmAction(
    `This proposal has ${steps.length} steps. Confirm you want a routine this large.`,
  )
}
