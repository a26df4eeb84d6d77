import { useEffect, useEffectEvent, useState } from 'react'
import { registerReload, useAction, usePoll } from '../../../kit/data/index.ts'
import { isNotFound } from '../../../lib/http.ts'
import type { MailboxActionKey } from '../mailbox/actions.tsx'
import { isActionRunning } from '../mailbox/mailbox.ts'
import { loadMailboxAction, savePendingAction, getPendingAction } from './messageActions.ts'
import type { EmailReference } from './report.ts'

/**
 * Returns the latest request for this action on the email, even if the user has left the panel
 * since. Reloads its status until it has finished.
 */
export function usePendingAction(
  emailReference: EmailReference,
  action: MailboxActionKey,
  isEdited: () => boolean,
) {
  const [record, setRecord] = useState(() => getPendingAction(emailReference, action))
  const { run, error } = useAction()
  const reloadAction = (signal?: AbortSignal) =>
    run('look', async () => {
      if (!record) return
      const setRecordIfCurrent = (next: typeof record | null) =>
        setRecord((shown) => (shown?.id === record.id ? next : shown))
      try {
        setRecordIfCurrent(await loadMailboxAction(record.id, signal))
      } catch (failure) {
        // The action no longer exists. Remove it, unless the user has edited the draft.
        if (isNotFound(failure) && !isEdited()) {
          savePendingAction(emailReference, action, null)
          setRecordIfCurrent(null)
        }
        throw failure
      }
    })
  const reloadPendingAction = useEffectEvent(() => reloadAction())
  useEffect(() => {
    void reloadPendingAction()
    return registerReload(() => reloadPendingAction())
  }, [])
  const storeAction = useEffectEvent(
    () => record && savePendingAction(emailReference, action, record),
  )
  useEffect(() => void storeAction(), [record])
  usePoll(reloadAction, { everyMs: 4000, enabled: record !== null && isActionRunning(record) })
  return { record, setRecord, error }
}
