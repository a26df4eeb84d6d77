import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { isConflictError } from '../../../lib/http.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import type { WorkspaceAction, WorkspaceRequests } from './requests.ts'

/**
 * - `form`: the user is still filling in the form.
 * - `preview`: the user can approve or cancel the action.
 * - `noResponse`: the user has decided, but no response arrived.
 * - `decided`: the service has recorded the decision.
 */
export type ActionPhase = 'form' | 'preview' | 'noResponse' | 'decided'

export type ActionDecision = ReturnType<typeof useActionDecision>

/**
 * Holds the action that our service has prepared, and sends the user's decision about it. Calls
 * `onChanged` when an approved action has changed something at the external service.
 */
export function useActionDecision(requests: WorkspaceRequests, onChanged: () => void) {
  const [preparedAction, setPreparedAction] = useState<WorkspaceAction | null>(null)
  /**
   * Whether the user's decision was sent but no response arrived, so that it's unknown whether the
   * action has run.
   */
  const [isResultUnknown, setResultUnknown] = useState(false)
  const runner = useActionRunner()

  function handleActionUpdate(updatedAction: WorkspaceAction) {
    const hadSucceeded = hasFullyOrPartlySucceeded(preparedAction)
    setPreparedAction(updatedAction)
    if (!hadSucceeded && hasFullyOrPartlySucceeded(updatedAction)) onChanged()
  }
  async function refreshActionStatus(id: string) {
    const latestAction = await requests.loadAction(id)
    setResultUnknown(false)
    handleActionUpdate(latestAction)
    return latestAction
  }
  async function sendDecision(id: string, shouldApprove: boolean) {
    try {
      handleActionUpdate(await requests.decideAction(id, shouldApprove))
    } catch (failure) {
      await checkStatusAfterFailure(id, failure)
    }
  }
  /**
   * The service may have recorded a decision despite the error, so this checks the action's status.
   * If there is no decision, it throws the error, and the user can decide again.
   */
  async function checkStatusAfterFailure(id: string, failure: unknown) {
    const isResponseLost = isRequestOutcomeUnknown(failure)
    // A conflict means that the user has approved or canceled the action on another device.
    const mayBeRecorded = isResponseLost || isConflictError(failure)
    if (!mayBeRecorded) throw failure
    // `refreshActionStatus` resets this, unless its request fails, too.
    if (isResponseLost) setResultUnknown(true)
    const latestAction = await refreshActionStatus(id)
    if (latestAction.status === 'preview') throw failure
  }

  return {
    /** Null until the service has prepared the action. */
    preparedAction,
    phase: getActionPhase(preparedAction, isResultUnknown),
    /** Whether the action may still run, even if the user closes the panel. */
    mayStillRun: runner.isBusy('approve') || isResultUnknown,
    busy: runner.busy,
    error: runner.error,
    startReview: setPreparedAction,
    approve(id: string) {
      if (!runner.busy) void runner.run('approve', () => sendDecision(id, true))
    },
    cancel(id: string) {
      if (!runner.busy) void runner.run('cancel', () => sendDecision(id, false))
    },
    checkStatus: (id: string) => void runner.run('check', () => refreshActionStatus(id)),
  }
}

const hasFullyOrPartlySucceeded = (action: WorkspaceAction | null) =>
  action?.status === 'succeeded' || action?.status === 'partial'

function getActionPhase(action: WorkspaceAction | null, isResultUnknown: boolean): ActionPhase {
  if (!action) return 'form'
  if (isResultUnknown) return 'noResponse'
  return action.status === 'preview' ? 'preview' : 'decided'
}
