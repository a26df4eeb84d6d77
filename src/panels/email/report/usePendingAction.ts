import { useEffect, useEffectEvent, useState } from 'react'
import { registerReload, useAction, usePoll } from '../../../kit/data/index.ts'
import { isNotFound } from '../../../lib/http.ts'
import type { MailboxActionKey } from '../mailbox/actions.tsx'
import { isRunning } from '../mailbox/mailbox.ts'
import { loadAction, savePendingAction, getPendingAction } from './messageActions.ts'
import type { EmailReference } from './report.ts'

/** The last requested action, possibly from an earlier visit. Updates it until it has finished. */
export function usePendingAction(
  place: EmailReference,
  action: MailboxActionKey,
  isEdited: () => boolean,
) {
  const [record, setRecord] = useState(() => getPendingAction(place, action))
  const { run, error } = useAction()
  const reloadAction = (signal?: AbortSignal) =>
    run('look', async () => {
      if (!record) return
      const show = (next: typeof record | null) =>
        setRecord((shown) => (shown?.id === record.id ? next : shown))
      try {
        show(await loadAction(record.id, signal))
      } catch (failure) {
        // If the user has edited the draft, keep it visible.
        if (isNotFound(failure) && !isEdited()) {
          savePendingAction(place, action, null)
          show(null)
        }
        throw failure
      }
    })
  const follow = useEffectEvent(() => reloadAction())
  useEffect(() => {
    void follow()
    return registerReload(() => follow())
  }, [])
  const persist = useEffectEvent(() => record && savePendingAction(place, action, record))
  useEffect(() => void persist(), [record])
  usePoll(reloadAction, { everyMs: 4000, enabled: record !== null && isRunning(record) })
  return { record, setRecord, error }
}
