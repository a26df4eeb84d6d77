/*
 * Turns a workflow and an action name into the `RecordAction` that `useRecordActions` runs.
 * Building it sends nothing.
 */
import { applyWorkflowAction, type CalendarWorkflow, type WorkflowAction } from './automation.ts'
import { getWorkflowKey, type RecordAction } from './useRecordActions.ts'

/**
 * The `Record` type makes a new `WorkflowAction` without a message a type error.
 */
const DONE_MESSAGES: Record<WorkflowAction, string> = {
  populate: 'Events queued for background processing.',
  pause: 'Workflow paused.',
  resume: 'Workflow resumed.',
  cancel: 'Workflow cancelled.',
  delete: 'Workflow deleted.',
  keep_published: 'Pending updates cleared for confirmed published events. WordPress unchanged.',
}

export function createWorkflowAction(
  siteId: number | string,
  workflow: CalendarWorkflow,
  action: WorkflowAction,
): RecordAction {
  // A restart is sent as `resume` too; only the toast differs, depending on whether `cancelled_at`
  // is filled.
  const isRestart = action === 'resume' && workflow.policy.cancelled_at !== ''
  return {
    recordKey: getWorkflowKey(workflow),
    actionName: action,
    recordTitle: workflow.label,
    doneMessage: isRestart ? 'Workflow restarted.' : DONE_MESSAGES[action],
    send: () => applyWorkflowAction(siteId, workflow.id, action),
  }
}
