import { applyWorkflowAction, type CalendarWorkflow, type WorkflowAction } from './automation.ts'
import type { RecordAction } from './useRecordActions.ts'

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
  { id, label, policy }: CalendarWorkflow,
  action: WorkflowAction,
): RecordAction {
  const isRestart = action === 'resume' && policy.cancelled_at !== ''
  return {
    recordKey: `workflow ${id}`,
    actionName: action,
    recordTitle: label,
    doneMessage: isRestart ? 'Workflow restarted.' : DONE_MESSAGES[action],
    send: () => applyWorkflowAction(siteId, id, action),
  }
}
