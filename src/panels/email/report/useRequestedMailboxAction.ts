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
 * four seconds.
 */
export function useRequestedMailboxAction(
  emailReference: EmailReference,
  actionKey: MailboxActionKey,
) {
  const { action, setAction, replaceAction, removeAction } = useStoredAction(
    emailReference,
    actionKey,
  )
  const isRunning = action !== null && isMailboxActionRunning(action)
  const unsavedCardInput = useUnsavedInputTracker()
  const { run, error: reloadError } = useActionRunner()

  const reloadAction = useStableCallback((signal?: AbortSignal) =>
    run('reload', async () => {
      if (!action) return
      try {
        replaceAction(action.id, await loadMailboxAction(action.id, signal))
      } catch (failure) {
        // Keep an action that no longer exists if the user has edited the reply draft in its card.
        if (isNotFoundError(failure) && !unsavedCardInput.hasUnsavedInput()) removeAction(action.id)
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

/**
 * Like `useState`, but keeps a copy of the action in session storage until the action has finished.
 * Users who have left the panel find it again when they return.
 */
function useStoredAction(emailReference: EmailReference, actionKey: MailboxActionKey) {
  const [action, setAction] = useState(() => getPendingEmailAction(emailReference, actionKey))
  const updateStoredCopy = useEffectEvent((latestAction: MailboxAction) =>
    storeEmailActionUntilFinished(emailReference, actionKey, latestAction),
  )
  useEffect(() => {
    if (action) updateStoredCopy(action)
  }, [action])

  /** Does nothing if the user has requested another action in the meantime. */
  const replaceAction = (id: MailboxAction['id'], newAction: MailboxAction | null) =>
    setAction((current) => (current?.id === id ? newAction : current))

  return {
    action,
    setAction,
    replaceAction,
    removeAction(id: MailboxAction['id']) {
      // Don't leave this to the effect, which doesn't run if the user has left the panel.
      removePendingEmailAction(emailReference, actionKey)
      replaceAction(id, null)
    },
  }
}
