import { Button, HelpTrigger, HintText, InlineConfirmation } from '../../../kit/ui/index.ts'
import type { CalendarWorkflow } from './automation.ts'
import type { RecordActions } from './useRecordActions.ts'
import { createWorkflowAction } from './workflowActions.ts'

interface WorkflowActionProps {
  siteId: number | string
  workflow: CalendarWorkflow
  recordActions: RecordActions
}

interface WorkflowButtonsProps extends WorkflowActionProps {
  areSettingsOpen: boolean
  onToggleSettings: (isOn: boolean) => void
  onShowPendingEvents: () => void
}

const CANCEL_CONFIRMATION = {
  question: 'Cancel this workflow? Pending work stops; published events stay.',
  confirmLabel: 'Confirm cancellation',
  triggerLabel: 'Cancel workflow',
}
const DELETE_CONFIRMATION = {
  question:
    'Delete this workflow and its QV history? WordPress events stay. This cannot be undone.',
  confirmLabel: 'Delete permanently',
  triggerLabel: 'Delete workflow',
}

export function WorkflowButtons(props: WorkflowButtonsProps) {
  const { siteId, workflow, recordActions, areSettingsOpen, onToggleSettings } = props
  const isCancelled = workflow.policy.cancelled_at !== ''
  const { triggerLabel, ...confirmation } = isCancelled ? DELETE_CONFIRMATION : CANCEL_CONFIRMATION
  return (
    <div className="qv-automation-buttons">
      <Button
        size="small"
        aria-expanded={areSettingsOpen}
        disabled={recordActions.isBusy}
        onClick={() => onToggleSettings(!areSettingsOpen)}
      >
        {areSettingsOpen ? 'Close settings' : 'Edit settings'}
      </Button>
      {!isCancelled && <ActiveOrPausedWorkflowButtons {...props} />}
      {/* Use one component for both questions, because it has to restore the focus after the
          workflow was cancelled. */}
      <InlineConfirmation
        {...confirmation}
        cancelLabel="Keep workflow"
        disabled={recordActions.isBusy}
        onConfirm={() =>
          recordActions.runAndThrowError(
            createWorkflowAction(siteId, workflow, isCancelled ? 'delete' : 'cancel'),
          )
        }
        trigger={(button) => (
          <Button size="small" tone="quiet" {...button}>
            {triggerLabel}
          </Button>
        )}
      />
      <HelpTrigger variant="assistant-help" title="Workflow controls">
        Pause holds the queue. Cancel stops the schedule. Delete removes a cancelled workflow and
        its QV import history. Existing WordPress events and saved images stay. A new workflow can
        import those calendar dates again.
      </HelpTrigger>
    </div>
  )
}

function ActiveOrPausedWorkflowButtons(props: WorkflowButtonsProps) {
  const { siteId, workflow, recordActions, onShowPendingEvents } = props
  const { enabled, processing, run_queued: isQueued, pending_count: pendingCount } = workflow
  const runWorkflowAction = (action: 'populate' | 'pause' | 'resume') =>
    void recordActions.runAndShowError(createWorkflowAction(siteId, workflow, action))
  return (
    <>
      {enabled && !processing && !isQueued && (
        <Button
          size="small"
          disabled={recordActions.isBusy}
          onClick={() => runWorkflowAction('populate')}
        >
          Generate now
        </Button>
      )}
      <Button
        size="small"
        tone="quiet"
        disabled={recordActions.isBusy}
        onClick={() => runWorkflowAction(enabled ? 'pause' : 'resume')}
      >
        {enabled ? 'Pause' : 'Resume'}
      </Button>
      {Boolean(pendingCount) && (
        <Button size="small" tone="quiet" onClick={onShowPendingEvents}>
          View pending events
        </Button>
      )}
    </>
  )
}

/** Lets the user discard calendar changes to events that are already published. */
export function PendingUpdatesOfPublishedEvents(props: WorkflowActionProps) {
  const { siteId, workflow, recordActions } = props
  return (
    <div className="qv-automation-buttons">
      <HintText as="span">
        {workflow.published_updates_pending} published events have pending updates.
      </HintText>
      <InlineConfirmation
        question="Skip these pending updates and keep the published events as they are? New events will stay in the queue."
        confirmLabel="Keep published versions"
        cancelLabel="Back"
        disabled={recordActions.isBusy}
        onConfirm={() =>
          recordActions.runAndThrowError(createWorkflowAction(siteId, workflow, 'keep_published'))
        }
        trigger={(button) => (
          <Button size="small" {...button}>
            Keep published events unchanged
          </Button>
        )}
      />
      <HelpTrigger variant="assistant-help" title="Keep published events unchanged">
        Stops pending changes for events with a confirmed publication receipt. This includes pending
        updates from calendar edits. It does not change WordPress, remove new events, or resolve
        uncertain publications.
      </HelpTrigger>
    </div>
  )
}
