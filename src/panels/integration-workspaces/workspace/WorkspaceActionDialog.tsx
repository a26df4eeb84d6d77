import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useUnsavedWorkTracker, type Form } from '../../../kit/data/index.ts'
import { Button, DialogFooter, FieldGrid, ModalDialog, ActionError } from '../../../kit/ui/index.ts'
import { ActionFormField } from './ActionFormField.tsx'
import type { WorkspaceRequests } from './requests.ts'
import { useActionDecision } from './useActionDecision.ts'
import { useActionRequestForm } from './useActionRequestForm.ts'
import { WorkspaceActionReview } from './WorkspaceActionReview.tsx'
import type { ActionField, ActionForm } from './actionForm.ts'
import type { Detail } from './workspaceConfig.ts'

interface ActionDialogProps {
  /** Describes the form: its fields, initial values and texts. */
  actionForm: ActionForm
  /** Name of the service, such as "JobNimbus". */
  service: string
  requests: WorkspaceRequests
  viewId: string
  /** Returns the labels and values that the user reviews before approving the action. */
  getReviewDetails: (values: Record<string, unknown>) => Detail[]
  /** Question that appears if the panel is closed while the dialog is open. */
  leaveQuestion: string
  /** Whether to hide the form's input from the assistant. */
  isPrivate?: boolean
  /** Called after an approved action has changed something at the service. */
  onChanged: () => void
  onClose: () => void
  /** Closes the whole panel, after asking the `leaveQuestion`. */
  onClosePanel: () => void
}

/**
 * Changes something at an external service. The user fills in a form, our service prepares the
 * action, and it only runs after the user has reviewed and approved it.
 */
export function WorkspaceActionDialog(props: ActionDialogProps) {
  const { actionForm, requests, viewId, isPrivate = false, leaveQuestion } = props
  const { onClose, onClosePanel } = props
  const decision = useActionDecision(requests, props.onChanged)
  const { preparedAction } = decision
  useUnsavedWorkTracker(true, {
    question: decision.mayStillRun ? LEAVE_UNDECIDED : leaveQuestion,
    isKeptBetweenViews: true,
  })
  const form = useActionRequestForm({
    actionForm,
    requests,
    viewId,
    onPrepared: decision.startReview,
  })

  // The title of the new record, for the assistant. It's in one of these fields, if the form has any.
  const { summary, name, title } = form.values
  usePanelAdapter(
    preparedAction || isPrivate
      ? {}
      : { draft: { action: actionForm.action, summary: summary || name || title || '' } },
  )

  const discardFormAndClose = () => {
    form.discard()
    onClose()
  }
  // Fields of the type "fixed" show the target, so it doesn't have to be repeated below the title.
  const hasTargetField = actionForm.fields.some(({ type }) => type === 'fixed')
  const dialogProps = {
    note: !hasTargetField && <p>{actionForm.target}</p>,
    closeLabel: 'Close action',
    busy: form.saving || decision.busy,
    onClose: discardFormAndClose,
  }
  // React keeps the same dialog open when the second step replaces the first one.
  if (!preparedAction)
    return (
      <ModalDialog
        {...dialogProps}
        title={actionForm.label}
        // Escape is easily pressed by accident, so ask first. "×" and "Cancel" don't ask.
        onEscape={form.saving ? onClosePanel : () => form.confirmDiscard(onClose)}
      >
        <ActionRequestForm actionForm={actionForm} form={form} onCancel={discardFormAndClose} />
      </ModalDialog>
    )
  return (
    <ModalDialog
      {...dialogProps}
      title="Review action"
      // Disable "×" until the user has approved or canceled the action.
      closesBy={decision.phase === 'preview' ? 'ownButtons' : 'anything'}
      onEscape={onClosePanel}
    >
      <WorkspaceActionReview
        action={preparedAction}
        decision={decision}
        service={props.service}
        details={props.getReviewDetails(preparedAction.arguments)}
        onClose={onClose}
      />
    </ModalDialog>
  )
}

const LEAVE_UNDECIDED = 'Close this panel? The action may still go through.'

interface ActionRequestFormProps {
  actionForm: ActionForm
  form: Form<Record<string, string>>
  onCancel: () => void
}

const ActionRequestForm = ({ actionForm, form, onCancel }: ActionRequestFormProps) => (
  <form onSubmit={form.submit}>
    <FieldGrid>
      {actionForm.fields.map((field) => (
        <ActionFormField key={field.name} {...field} form={form} target={actionForm.target} />
      ))}
    </FieldGrid>
    <DialogFooter>
      <ActionError>{form.error}</ActionError>
      <Button disabled={form.saving} onClick={onCancel}>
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
)

const isRequiredFieldEmpty = (
  { name, type, optional }: ActionField,
  values: Record<string, string>,
) => !optional && type !== 'fixed' && !values[name]?.trim()
