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
 * panel since. Its status is reloaded when this component is mounted, when the lists of the panel
 * reload and, until the action has finished, every four seconds.
 */
export function usePendingMailboxAction(
  emailReference: EmailReference,
  actionKey: MailboxActionKey,
  hasUnsavedEdits: () => boolean,
) {
  const [requestedAction, setRequestedAction] = useStoredAction(emailReference, actionKey)
  const { run, error } = useActionRunner()

  const reloadAction = (signal?: AbortSignal) =>
    run('look', async () => {
      if (!requestedAction) return
      const { id } = requestedAction
      // The user may have requested a new action during the request. Keep the new one then.
      const updateIfStillShown = (reloadedAction: MailboxAction | null) =>
        setRequestedAction((current) => (current?.id === id ? reloadedAction : current))
      try {
        updateIfStillShown(await loadMailboxAction(id, signal))
      } catch (failure) {
        // The action no longer exists. Remove it, unless the user has edited the draft.
        if (isNotFoundError(failure) && !hasUnsavedEdits()) {
          storeOrRemovePendingAction(emailReference, actionKey, null)
          updateIfStillShown(null)
        }
        throw failure
      }
    })

  const reloadCurrentAction = useEffectEvent(() => reloadAction())
  useEffect(() => {
    void reloadCurrentAction()
    return registerListReload(() => reloadCurrentAction())
  }, [])
  usePoll(reloadAction, {
    everyMs: 4000,
    enabled: requestedAction !== null && isMailboxActionRunning(requestedAction),
  })
  return { requestedAction, setRequestedAction, error }
}

/**
 * Like `useState`, but starts with the action in the session storage, and stores each new state of
 * the action there. Setting it to null doesn't remove it from the storage.
 */
function useStoredAction(emailReference: EmailReference, actionKey: MailboxActionKey) {
  const [action, setAction] = useState(() => getPendingEmailAction(emailReference, actionKey))
  const storeAction = useEffectEvent((newAction: MailboxAction) =>
    storeOrRemovePendingAction(emailReference, actionKey, newAction),
  )
  useEffect(() => {
    if (action) storeAction(action)
  }, [action])
  return [action, setAction] as const
}
