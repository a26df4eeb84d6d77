import { useEffect, useEffectEvent, useState } from 'react'
import { registerListReload, useActionRunner, usePoll } from '../../../kit/data/index.ts'
import { isNotFoundError } from '../../../lib/http.ts'
import type { MailboxActionKey } from '../mailbox/actions.tsx'
import { isMailboxActionRunning } from '../mailbox/mailbox.ts'
import {
  loadMailboxAction,
  storeOrRemovePendingAction,
  getPendingEmailAction,
} from './messageActions.ts'
import type { EmailReference } from './report.ts'

/**
 * Returns the latest request for this action on the email, even if the user has left the panel
 * since. Reloads its status until it has finished.
 */
export function usePendingMailboxAction(
  emailReference: EmailReference,
  action: MailboxActionKey,
  isEdited: () => boolean,
) {
  const [record, setRecord] = useState(() => getPendingEmailAction(emailReference, action))
  const { run, error } = useActionRunner()
  const reloadRecord = (signal?: AbortSignal) =>
    run('look', async () => {
      if (!record) return
      const setRecordIfStillShown = (newRecord: typeof record | null) =>
        setRecord((current) => (current?.id === record.id ? newRecord : current))
      try {
        setRecordIfStillShown(await loadMailboxAction(record.id, signal))
      } catch (failure) {
        // The action no longer exists. Remove it, unless the user has edited the draft.
        if (isNotFoundError(failure) && !isEdited()) {
          storeOrRemovePendingAction(emailReference, action, null)
          setRecordIfStillShown(null)
        }
        throw failure
      }
    })
  const reloadPendingAction = useEffectEvent(() => reloadRecord())
  useEffect(() => {
    void reloadPendingAction()
    return registerListReload(() => reloadPendingAction())
  }, [])
  const storeAction = useEffectEvent(
    () => record && storeOrRemovePendingAction(emailReference, action, record),
  )
  useEffect(() => void storeAction(), [record])
  usePoll(reloadRecord, {
    everyMs: 4000,
    enabled: record !== null && isMailboxActionRunning(record),
  })
  return { record, setRecord, error }
}
