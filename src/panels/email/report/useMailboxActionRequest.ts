import { useState } from 'react'
import { useActionRunner, useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import type { MailboxActionKey } from '../mailbox/actions.tsx'
import { requestMailboxAction, type ActionOptions } from './messageActions.ts'
import type { EmailReference } from './emailChanges.ts'
import type { RequestedMailboxAction } from './useRequestedMailboxAction.ts'

/**
 * Holds the options that the user has entered for an action, and requests the action with them. It
 * then replaces the action that was requested before.
 */
export function useMailboxActionRequest(
  emailReference: EmailReference,
  actionKey: MailboxActionKey,
  lastRequest: RequestedMailboxAction,
) {
  const [options, setOptions] = useState<ActionOptions>({})
  const unsavedInstructions = useUnsavedWorkTracker(options.instructions?.trim())
  const { run, busy: isSending, error } = useActionRunner()
  // Each request clears the options, so these were entered since the last one.
  const hasNewOptions = Object.values(options).some(Boolean)

  const submitMailboxAction = () =>
    void run('send', async () => {
      const newAction = await unsavedInstructions.trackSave(() =>
        requestMailboxAction(emailReference, actionKey, options),
      )
      lastRequest.setAction(newAction)
      setOptions({})
    })

  return {
    options,
    /** Ignores changes while the request is being sent, because it wouldn't contain them. */
    changeOptions(changes: ActionOptions) {
      if (!isSending) setOptions((current) => ({ ...current, ...changes }))
    },
    /**
     * Whether the action is already running, and the user hasn't entered new options since. Without
     * this check, a double click would create a second draft, which would also be charged.
     */
    isAlreadyRequested: lastRequest.isRunning && !hasNewOptions,
    /**
     * Requests the action. A new reply draft replaces the current one, so this first asks whether to
     * discard unsaved edits.
     */
    confirmAndSend: () => lastRequest.unsavedCardInput.confirmLeave(submitMailboxAction),
    isSending,
    error,
  }
}
