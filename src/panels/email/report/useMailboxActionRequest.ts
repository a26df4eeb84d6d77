import { useState } from 'react'
import { useUnsavedInputTracker } from '../../../kit/context/index.ts'
import { useActionRunner, useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import type { MailboxActionKey } from '../mailbox/actions.tsx'
import { isMailboxActionRunning } from '../mailbox/mailbox.ts'
import { requestMailboxAction, type ActionOptions } from './messageActions.ts'
import type { EmailReference } from './report.ts'
import { usePendingMailboxAction } from './usePendingMailboxAction.ts'

/**
 * Requests a mailbox action for an email with the options that the user has entered, and holds the
 * requested action, which the form displays as a card.
 */
export function useMailboxActionRequest(
  emailReference: EmailReference,
  selectedAction: MailboxActionKey,
) {
  const [options, setOptions] = useState<ActionOptions>({})
  const unsavedInstructions = useUnsavedWorkTracker(options.instructions?.trim())
  const { run, busy: isRequesting, error: requestError } = useActionRunner()
  const unsavedCardInput = useUnsavedInputTracker()
  const {
    requestedAction,
    setRequestedAction,
    error: reloadError,
  } = usePendingMailboxAction(emailReference, selectedAction, unsavedCardInput.isDirty)
  const isRunning = requestedAction !== null && isMailboxActionRunning(requestedAction)
  const hasNoOptions = Object.values(options).every((value) => !value)

  const submitMailboxAction = () =>
    void run('send', async () => {
      const newAction = await unsavedInstructions.trackSave(() =>
        requestMailboxAction(emailReference, selectedAction, options),
      )
      setRequestedAction(newAction)
      setOptions({})
    })

  return {
    options,
    /**
     * Ignores changes while the action is being requested, because the request wouldn't contain
     * them.
     */
    changeOptions(changes: ActionOptions) {
      if (!isRequesting) setOptions((current) => ({ ...current, ...changes }))
    },
    /**
     * Whether the action is already running, so that the user has to enter new options before
     * requesting it again. Otherwise, a double click would create a second draft, which would also be
     * charged.
     */
    needsNewOptions: isRunning && hasNoOptions,
    /**
     * Requests the action. A new reply draft replaces the current one, so this first asks whether to
     * discard unsaved edits.
     */
    confirmAndSubmit: () => unsavedCardInput.confirmLeave(submitMailboxAction),
    isRequesting,
    requestError,

    requestedAction,
    setRequestedAction,
    /** Whether the requested action is running or needs the user's decision. */
    isActionPending: isRunning || requestedAction?.status === 'pending',
    /** Tracks unsaved input in the card of the requested action, such as edits to a reply draft. */
    unsavedCardInput,
    /** Says why the status of the requested action couldn't be reloaded. */
    reloadError,
  }
}
