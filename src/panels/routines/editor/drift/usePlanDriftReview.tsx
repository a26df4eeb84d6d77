import { useState } from 'react'
import { useStore } from '../../../../kit/data/index.ts'
import type { RoutineStore } from '../createRoutineStore.ts'
import type { RoutineEditForm } from '../form.ts'
import { PlanDriftDialog } from './PlanDriftDialog.tsx'

interface PlanDriftReviewOptions {
  routineStore: RoutineStore
  personaName: string
  /** Called after the user has confirmed the steps. */
  onReviewed: () => void
}

/** A routine as it was when the user clicked the save button, whose steps have to be reviewed. */
interface PendingReview {
  routineStore: RoutineStore
  form: RoutineEditForm
}

/**
 * Lets the user review in a dialog whether the steps of a routine still fit its changed task. The
 * service calls it "drift" if they don't.
 */
export function usePlanDriftReview({
  routineStore,
  personaName,
  onReviewed,
}: PlanDriftReviewOptions) {
  const [pendingReview, setPendingReview] = useState<PendingReview | null>(null)
  const id = useStore(routineStore, (state) => state.id)
  // If the user has opened another routine, the dialog waits until they return.
  const displayedReview = pendingReview?.routineStore === routineStore ? pendingReview : null
  return {
    start: (form: RoutineEditForm) => setPendingReview({ routineStore, form }),
    /** Also true while the dialog waits until the user returns to the routine. */
    isPending: pendingReview !== null,
    dialog: displayedReview && id && (
      <PlanDriftDialog
        routineId={id}
        description={displayedReview.form.taskDescription}
        steps={displayedReview.form.steps}
        personaName={personaName}
        onClose={() => setPendingReview(null)}
        onApplied={async (hasChanges) => {
          routineStore.markStepsReviewed(displayedReview.form.taskDescription, hasChanges)
          if (hasChanges) await routineStore.loadChangedSteps()
          setPendingReview(null)
          onReviewed()
        }}
      />
    ),
  }
}
