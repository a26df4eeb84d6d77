/*
 * Renders the review step of an external action from the phase held in the decision: before a
 * decision it offers cancel and confirm, afterwards it shows the outcome and a Done button. The
 * component keeps no state of its own; its buttons pass the action's id to the decision's
 * callbacks, and the phase it is next rendered with picks the text and the footer. When the
 * outcome is uncertain, a status check appears beside Done.
 */
import { ActionError, Button, DetailList, DialogFooter, Notice } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import type { WorkspaceAction } from './requests.ts'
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
  // Either our service hasn't responded, or it doesn't know whether the external service has run the
  // action.
  const isResultUnknown = phase === 'noResponse' || (phase === 'decided' && action.uncertain)
  return (
    <>
      <div className="qv-workspace-review">
        <p>
          {action.message || (phase === 'preview' && `Review before submitting to ${service}.`)}
        </p>
        <DetailList details={details} />
        <p role="status">
          <strong>{getStatusText(phase, action)}</strong>
          {isResultUnknown && ' — Check the saved action status before creating another request.'}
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
            {isResultUnknown && (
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

function getStatusText(phase: ActionPhase, action: WorkspaceAction): string {
  if (phase === 'preview') return 'Ready for approval'
  // This test must come before the status is used: after a missing response the user reads "Not
  // confirmed", whatever status the action object carries.
  if (phase === 'noResponse') return 'Not confirmed'
  return titleCaseKey(action.status)
}
