/*
 * Shows the figures of a finished plan and asks the user to confirm or cancel. It sends no request
 * itself: the main button calls `onCreate`, and the state of that work comes back through
 * `routineStore` as `saving` and `submitError`. Closing is likewise left to the owner through
 * `onClose`.
 */
import { useStore } from '../../../../kit/data/index.ts'
import {
  Button,
  DialogFooter,
  ModalDialog,
  ActionError,
  SupportCallout,
} from '../../../../kit/ui/index.ts'
import type { SharedEditorProps } from '../EditorSection.tsx'
import type { ConformancePlan } from './conformanceRequests.ts'

interface ReviewPlanDialogProps extends SharedEditorProps {
  /**
   * `readConformancePlan` rejects plans with fewer than two documents and counts at least one
   * section for each. Documents with 0 and 3 sections therefore give 4 here.
   */
  plan: ConformancePlan
  onCreate: () => void
  onClose: () => void
}

/** Shows how the service will read the documents, before the routine is created. */
export function ReviewPlanDialog(props: ReviewPlanDialogProps) {
  const { plan, routineStore, personaName, onCreate, onClose } = props
  // While this is true, Cancel is disabled and the dialog and main button are marked busy.
  const isCreating = useStore(routineStore, (state) => state.saving)
  // Shown inside the dialog, which does not close itself after a failure, so the user can read it
  // and try again.
  const error = useStore(routineStore, (state) => state.submitError)
  return (
    <ModalDialog
      title="Here's the review plan"
      size="small"
      busy={isCreating}
      toolGroup="automation"
      onClose={onClose}
    >
      <div className="qv-routine-changes">
        {/* Focus this text first, instead of the support phone number, which Enter would call. */}
        <p tabIndex={-1} data-qv-focus-first="">
          {personaName} will read{' '}
          <strong>
            {plan.documents} documents ({plan.pages} pages)
          </strong>
          . The large documents get split into <strong>{plan.sections}</strong> bounded sections so
          nothing is skimmed. Then one senior pass cross-checks everything and produces your
          conformance report with the marked-up PDF.
        </p>
        <p>Estimated time: ~{plan.minutes} minutes</p>
        <p>
          After you create it, this window will close and the routine will appear in your list as{' '}
          <strong>Preparing</strong>. You can leave the page while {personaName} finishes in the
          background.
        </p>
        <ActionError>{error}</ActionError>
        <SupportCallout surroundingTexts={['Need a hand?', '.']} />
      </div>
      <DialogFooter>
        <Button disabled={isCreating} onClick={onClose}>
          Cancel
        </Button>
        <Button tone="primary" busy={isCreating} onClick={onCreate}>
          {isCreating ? 'Creating…' : 'Looks good — create it'}
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}
