import { ActionError, Button, DetailList, DialogFooter, Notice } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import type { WorkspaceAction } from './records.ts'
import type { ActionDecision, ActionPhase } from './useActionDecision.ts'
import type { Detail } from './workspaceConfig.ts'

interface ActionReviewProps {
  action: WorkspaceAction
  decision: ActionDecision
  /** Name of the service, such as "JobNimbus". */
  service: string
  details: Detail[]
  onClose: () => void
}

/** Shows a prepared action, lets the user approve or cancel it, and then shows its result. */
export function WorkspaceActionReview(props: ActionReviewProps) {
  const { action, decision, service, details, onClose } = props
  const { phase } = decision
  // `uncertain` means that our service doesn't know whether the external service has run the action.
  const needsStatusCheck = phase === 'unconfirmed' || (phase === 'decided' && action.uncertain)
  return (
    <>
      <div className="qv-workspace-review">
        <p>
          {action.message || (phase === 'preview' && `Review before submitting to ${service}.`)}
        </p>
        <DetailList details={details} />
        <p role="status">
          <strong>{PHASE_LABELS[phase] ?? titleCaseKey(action.status)}</strong>
          {needsStatusCheck && ' — Check the saved action status before creating another request.'}
        </p>
        {action.warnings.map((warning) => (
          <Notice key={warning} tone="warning">
            {warning}
          </Notice>
        ))}
      </div>
      <DialogFooter>
        <ActionError>{decision.error}</ActionError>
        {phase === 'preview' ? (
          <>
            <Button disabled={decision.busy} onClick={() => decision.cancel(action.id)}>
              Cancel action
            </Button>
            <Button tone="primary" busy={decision.busy} onClick={() => decision.approve(action.id)}>
              Confirm &amp; submit
            </Button>
          </>
        ) : (
          <>
            {needsStatusCheck && (
              <Button busy={decision.busy} onClick={() => decision.checkStatus(action.id)}>
                Check status
              </Button>
            )}
            <Button tone="primary" disabled={decision.busy} onClick={onClose}>
              Done
            </Button>
          </>
        )}
      </DialogFooter>
    </>
  )
}

const PHASE_LABELS: Partial<Record<ActionPhase, string>> = {
  preview: 'Ready for approval',
  unconfirmed: 'Not confirmed',
}
