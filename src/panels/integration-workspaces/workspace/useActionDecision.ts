import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { isConflictError } from '../../../lib/http.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import type { WorkspaceAction, WorkspaceRequests } from './records.ts'

/**
 * - `form`: the user is still filling in the form.
 * - `preview`: the user can approve or cancel the action.
 * - `unknown`: the user has decided, but no response arrived.
 * - `decided`: the service has recorded the decision.
 */
export type ActionPhase = 'form' | 'preview' | 'unknown' | 'decided'

export type ActionDecision = ReturnType<typeof useActionDecision>

/**
 * Holds the action that our service has prepared, and sends the user's decision about it. Calls
 * `onChanged` when an approved action has changed something at the external service.
 */
export function useActionDecision(requests: WorkspaceRequests, onChanged: () => void) {
  const [action, setAction] = useState<WorkspaceAction | null>(null)
  /**
   * Whether the user's decision was sent but no response arrived, so that it's unknown whether the
   * action has run.
   */
  const [isResultUnknown, setResultUnknown] = useState(false)
  const runner = useActionRunner()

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
  async function sendDecision(id: string, shouldApprove: boolean) {
    try {
      handleActionUpdate(await requests.decideAction(id, shouldApprove))
    } catch (failure) {
      const isResponseLost = isRequestOutcomeUnknown(failure)
      if (!isResponseLost && !isConflictError(failure)) throw failure
      // The action may have run despite the error, or the user may have approved or canceled it on
      // another device. Check its status instead of sending the decision again.
      if (isResponseLost) setResultUnknown(true)
      const latestAction = await refreshActionStatus(id)
      if (latestAction.status === 'preview') throw failure
    }
  }

  return {
    /** Null until the service has prepared the action. */
    action,
    phase: getActionPhase(action, isResultUnknown),
    /** Whether the action may still run, even if the user closes the panel. */
    mayStillRun: runner.isBusy('approve') || isResultUnknown,
    busy: runner.busy,
    error: runner.error,
    startReview: setAction,
    approveOrCancel(id: string, shouldApprove: boolean) {
      if (runner.busy) return
      void runner.run(shouldApprove ? 'approve' : 'cancel', () => sendDecision(id, shouldApprove))
    },
    checkStatus: (id: string) => void runner.run('check', () => refreshActionStatus(id)),
  }
}

const hasFullyOrPartlySucceeded = (action: WorkspaceAction | null) =>
  action?.status === 'succeeded' || action?.status === 'partial'

function getActionPhase(action: WorkspaceAction | null, isResultUnknown: boolean): ActionPhase {
  if (!action) return 'form'
  if (isResultUnknown) return 'unknown'
  return action.status === 'preview' ? 'preview' : 'decided'
}
