import { useState } from 'react'
import type { Action } from '../../../kit/data/index.ts'
import { Button } from '../../../kit/ui/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import { endImpersonation, getSuperAdminReturnPath } from './endImpersonation.ts'

interface ReturnToSuperAdminButtonProps {
  /** Runs the request. The inspector shows its error. */
  inspectorAction: Action
  onFailed: () => void
}

/** Ends the impersonation of a user and returns to the super admin pages. */
export function ReturnToSuperAdminButton(props: ReturnToSuperAdminButtonProps) {
  const { inspectorAction, onFailed } = props
  const [returnPath] = useState(() => getSuperAdminReturnPath(location.href))
  const isReturning = inspectorAction.isBusy('return')
  const returnToSuperAdmin = () =>
    void inspectorAction.run('return', async () => {
      // Closes the inspector.
      emitAppEvent('qv:sa-returning')
      try {
        await endImpersonation(returnPath)
      } catch (failure) {
        onFailed()
        throw failure
      }
    })
  return (
    // oxlint-disable-next-line qv/use-safe-version -- Ends a session, which "Back" can't undo.
    <Button
      tone="danger"
      busy={isReturning}
      title="End Live QA impersonation and return to the Super Admin screen"
      onClick={returnToSuperAdmin}
    >
      {isReturning ? 'Returning…' : '← Return to Super Admin'}
    </Button>
  )
}
