import { useEffect, useEffectEvent, useState } from 'react'
import { registerListReload, useActionRunner, usePoll } from '../../../kit/data/index.ts'
import { isNotFoundError } from '../../../lib/http.ts'
import type { MailboxActionKey } from '../mailbox/actions.tsx'
import { isMailboxActionRunning, type MailboxAction } from '../mailbox/mailbox.ts'
import {
  loadMailboxAction,
  storeOrRemovePendingAction,
  getPendingEmailAction,
} from './messageActions.ts'
import type { EmailReference } from './report.ts'

/**
 * Returns the action that the user has requested last for this email, even if they have left the
 * panel since. Reloads its status until it has finished.
 */
export function usePendingMailboxAction(
  emailReference: EmailReference,
  action: MailboxActionKey,
  isEdited: () => boolean,
) {
  const [requestedAction, setRequestedAction] = useState(() =>
    getPendingEmailAction(emailReference, action),
  )
  const { run, error } = useActionRunner()
  const reloadAction = (signal?: AbortSignal) =>
    run('look', async () => {
      if (!requestedAction) return
      const { id } = requestedAction
      const updateIfStillShown = (reloadedAction: MailboxAction | null) =>
        setRequestedAction((current) => (current?.id === id ? reloadedAction : current))
      try {
        updateIfStillShown(await loadMailboxAction(id, signal))
      } catch (failure) {
        // The action no longer exists. Remove it, unless the user has edited the draft.
        if (isNotFoundError(failure) && !isEdited()) {
          storeOrRemovePendingAction(emailReference, action, null)
          updateIfStillShown(null)
        }
        throw failure
      }
    })
  const reloadPendingAction = useEffectEvent(() => reloadAction())
  useEffect(() => {
    void reloadPendingAction()
    return registerListReload(() => reloadPendingAction())
  }, [])
  const storeAction = useEffectEvent(
    () => requestedAction && storeOrRemovePendingAction(emailReference, action, requestedAction),
  )
  useEffect(() => void storeAction(), [requestedAction])
  usePoll(reloadAction, {
    everyMs: 4000,
    enabled: requestedAction !== null && isMailboxActionRunning(requestedAction),
  })
  return { requestedAction, setRequestedAction, error }
}
