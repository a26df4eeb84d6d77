import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useActionRunner, useForm, useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import {
  Button,
  DialogFooter,
  DetailList,
  FieldGrid,
  ModalDialog,
  Notice,
  ActionError,
} from '../../../kit/ui/index.ts'
import { isConflictError } from '../../../lib/http.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { createRetryIdStore, isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import { ActionFormField } from './ActionFormField.tsx'
import type { ActionField, ActionForm, Detail } from './workspaceConfig.ts'
import type { WorkspaceAction, WorkspaceRequests } from './records.ts'

interface ActionDialogProps {
  form: ActionForm
  /** Name of the service, such as "JobNimbus". */
  service: string
  requests: WorkspaceRequests
  scope: string
  /** Returns the labels and values that the user reviews before approving the action. */
  getReviewDetails: (values: Record<string, unknown>) => Detail[]
  /** Question that appears if the panel is closed while the dialog is open. */
  leaveQuestion: string
  /** Whether to hide the form's input from the assistant. */
  isPrivate?: boolean
  /** Called after an approved action has changed something at the service. */
  onChanged: () => void
  onClose: () => void
  /**
   * Closes the whole panel. Used if the prepared action can be neither approved nor canceled here.
   */
  onClosePanel: () => void
}

/**
 * Changes something at an external service. Our service prepares the action, the user reviews it,
 * and it only runs after they approve it.
 */
export function WorkspaceActionDialog(props: ActionDialogProps) {
  const {
    form: actionForm,
    requests,
    scope,
    isPrivate = false,
    leaveQuestion,
    onChanged,
    onClose,
    onClosePanel,
  } = props
  const [action, setAction] = useState<WorkspaceAction | null>(null)
  /**
   * Whether the user's decision was sent but no response arrived, so that it's unknown whether the
   * action has run.
   */
  const [isResultUnknown, setResultUnknown] = useState(false)
  // Submitting the same form again after an error reuses the request id, so that the action is
  // prepared only once.
  const [retryIds] = useState(() =>
    createRetryIdStore({ neverExpires: true, shouldKeepId: () => true }),
  )
  const decision = useActionRunner()
  const isDeciding = decision.isBusy('approve') || isResultUnknown
  useUnsavedWorkTracker(true, isDeciding ? LEAVE_UNDECIDED : leaveQuestion, {
    isKeptBetweenViews: true,
  })

  const form = useForm(
    actionForm.values,
    async (values) => {
      const request = {
        action: actionForm.action,
        arguments: {
          ...actionForm.fixedArguments,
          ...(actionForm.toArguments?.(values) ?? values),
        },
        scope,
      }
      const prepared = await retryIds.send('action', request, (key) =>
        requests.prepareAction({ ...request, request_key: key }),
      )
      setAction(prepared)
      return values
    },
    { createsRecord: true, today: actionForm.today },
  )

  const { summary, name, title } = form.values
  usePanelAdapter(
    action || isPrivate
      ? {}
      : { draft: { action: actionForm.action, summary: summary || name || title || '' } },
  )

  function handleActionUpdate(updatedAction: WorkspaceAction) {
    setResultUnknown(false)
    setAction(updatedAction)
    if (hasFullyOrPartlySucceeded(updatedAction) && !hasFullyOrPartlySucceeded(action)) onChanged()
  }
  async function refreshActionStatus(id: string) {
    const latestAction = await requests.loadAction(id)
    handleActionUpdate(latestAction)
    return latestAction
  }
  const approveOrCancelAction = (id: string, shouldApprove: boolean) =>
    !decision.busy &&
    decision.run(shouldApprove ? 'approve' : 'cancel', async () => {
      try {
        handleActionUpdate(await requests.decideAction(id, shouldApprove))
      } catch (failure) {
        const isResponseLost = isRequestOutcomeUnknown(failure)
        if (!isResponseLost && !isConflictError(failure)) throw failure
        // The action may have run despite the error, or the user may have approved or canceled it
        // on another device. Check its status instead of sending the decision again.
        if (isResponseLost) setResultUnknown(true)
        const latestAction = await refreshActionStatus(id)
        if (latestAction.status === 'preview') throw failure
      }
    })

  const discardFormAndClose = () => {
    form.discard()
    onClose()
  }
  const hasTargetField = actionForm.fields.some(({ type }) => type === 'fixed')
  const phase = getActionPhase(action, isResultUnknown)
  return (
    <ModalDialog
      title={action ? 'Review action' : actionForm.label}
      note={!hasTargetField && <p>{actionForm.target}</p>}
      closeLabel="Close action"
      busy={form.saving || decision.busy}
      mustAnswer={phase === 'preview'}
      onEscape={action || form.saving ? onClosePanel : () => form.confirmDiscard(onClose)}
      onClose={discardFormAndClose}
    >
      {action ? (
        <>
          <WorkspaceActionReview
            action={action}
            service={props.service}
            details={props.getReviewDetails(action.arguments)}
            phase={phase}
          />
          <DialogFooter>
            <ActionError>{decision.error}</ActionError>
            {phase === 'preview' ? (
              <>
                <Button
                  disabled={decision.busy}
                  onClick={() => void approveOrCancelAction(action.id, false)}
                >
                  Cancel action
                </Button>
                <Button
                  tone="primary"
                  busy={decision.busy}
                  onClick={() => void approveOrCancelAction(action.id, true)}
                >
                  Confirm &amp; submit
                </Button>
              </>
            ) : (
              <>
                {(phase === 'unknown' || action.uncertain) && (
                  <Button
                    busy={decision.busy}
                    onClick={() => void decision.run('check', () => refreshActionStatus(action.id))}
                  >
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
      ) : (
        <form onSubmit={form.submit}>
          <FieldGrid>
            {actionForm.fields.map((field) => (
              <ActionFormField key={field.name} {...field} form={form} target={actionForm.target} />
            ))}
          </FieldGrid>
          <DialogFooter>
            <ActionError>{form.error}</ActionError>
            <Button disabled={form.saving} onClick={discardFormAndClose}>
              Cancel
            </Button>
            <Button
              type="submit"
              tone="primary"
              busy={form.saving}
              disabled={actionForm.fields.some((field) => isRequiredFieldEmpty(field, form.values))}
            >
              Review action
            </Button>
          </DialogFooter>
        </form>
      )}
    </ModalDialog>
  )
}

const LEAVE_UNDECIDED = 'Close this panel? The action may still go through.'

const hasFullyOrPartlySucceeded = (action: WorkspaceAction | null) =>
  action?.status === 'succeeded' || action?.status === 'partial'

const isRequiredFieldEmpty = (
  { name, type, optional }: ActionField,
  values: Record<string, string>,
) => !optional && type !== 'fixed' && !values[name]?.trim()

/**
 * - `form`: the user is still filling in the form.
 * - `preview`: the user can approve or cancel the action.
 * - `unknown`: the user has decided, but no response arrived.
 * - `decided`: the service has recorded the decision.
 */
type ActionPhase = 'form' | 'preview' | 'unknown' | 'decided'

function getActionPhase(action: WorkspaceAction | null, isResultUnknown: boolean): ActionPhase {
  if (!action) return 'form'
  if (isResultUnknown) return 'unknown'
  return action.status === 'preview' ? 'preview' : 'decided'
}

interface ActionReviewProps {
  action: WorkspaceAction
  phase: ActionPhase
  service: string
  details: Detail[]
}

function WorkspaceActionReview({ action, phase, service, details }: ActionReviewProps) {
  const needsStatusCheck = phase === 'unknown' || (phase === 'decided' && action.uncertain)
  return (
    <div className="qv-workspace-review">
      <p>{action.message || (phase === 'preview' && `Review before submitting to ${service}.`)}</p>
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
  )
}

const PHASE_LABELS: Partial<Record<ActionPhase, string>> = {
  preview: 'Ready for approval',
  unknown: 'Not confirmed',
}
