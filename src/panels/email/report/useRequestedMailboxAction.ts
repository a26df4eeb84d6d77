import { useEffect, useEffectEvent, useState } from 'react'
import { useUnsavedInputTracker } from '../../../kit/context/index.ts'
import {
  registerListReload,
  useActionRunner,
  usePoll,
  useStableCallback,
} from '../../../kit/data/index.ts'
import { isNotFoundError } from '../../../lib/http.ts'
import type { MailboxActionKey } from '../mailbox/actions.tsx'
import { isMailboxActionRunning, type MailboxAction } from '../mailbox/mailbox.ts'
import {
  loadMailboxAction,
  getPendingEmailAction,
  removePendingEmailAction,
  storeEmailActionUntilFinished,
} from './messageActions.ts'
import type { EmailReference } from './emailChanges.ts'

export type RequestedMailboxAction = ReturnType<typeof useRequestedMailboxAction>

/**
 * Holds the action that the user has requested last for this email. Its status is reloaded when this
 * component is mounted, when the lists of the panel reload and, while the action is running, every
 * four seconds. Until it has finished, the session storage contains a copy, so that the user finds
 * the action again after leaving the panel.
 */
export function useRequestedMailboxAction(
  emailReference: EmailReference,
  actionKey: MailboxActionKey,
) {
  const [action, setAction] = useState(() => getPendingEmailAction(emailReference, actionKey))
  const updateStoredCopy = useEffectEvent((latestAction: MailboxAction) =>
    storeEmailActionUntilFinished(emailReference, actionKey, latestAction),
  )
  useEffect(() => {
    if (action) updateStoredCopy(action)
  }, [action])

  const isRunning = action !== null && isMailboxActionRunning(action)
  const unsavedCardInput = useUnsavedInputTracker()
  const { run, error: reloadError } = useActionRunner()

  const reloadAction = useStableCallback((signal?: AbortSignal) =>
    run('reload', async () => {
      if (!action) return
      const replaceAction = (newAction: MailboxAction | null) =>
        // Do nothing if the user has requested another action in the meantime.
        setAction((current) => (current?.id === action.id ? newAction : current))
      try {
        replaceAction(await loadMailboxAction(action.id, signal))
      } catch (failure) {
        // The action no longer exists. Remove it, unless the user has edited the reply draft in its
        // card.
        if (isNotFoundError(failure) && !unsavedCardInput.hasUnsavedInput()) {
          // Don't leave this to an effect, which wouldn't run if the user has left the panel.
          removePendingEmailAction(emailReference, actionKey)
          replaceAction(null)
        }
        throw failure
      }
    }),
  )
  useEffect(() => {
    void reloadAction()
    return registerListReload(() => reloadAction())
  }, [reloadAction])
  usePoll(reloadAction, { everyMs: 4000, enabled: isRunning })

  return {
    /** The requested action, or null if there is none. */
    action,
    setAction,
    isRunning,
    /** Tracks unsaved input in the action's card, such as edits to a reply draft. */
    unsavedCardInput,
    /** Says why the status of the action couldn't be reloaded. */
    reloadError,
  }
}
