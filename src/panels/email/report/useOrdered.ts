/*
 * Holds the latest record of one mailbox action in React state, starting from what `openOrder`
 * returns. Fresh copies are fetched on mount, on registered reloads and by polling while the
 * action runs. Each new non-null record is also handed to `noteOrder`.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { registerReload, useAction, usePoll } from '../../../kit/data/index.ts'
import { isGone } from '../../../lib/http.ts'
import type { MailboxActionKey } from '../mailbox/actions.tsx'
import { isRunning } from '../mailbox/mailbox.ts'
import { loadAction, noteOrder, openOrder } from './messageActions.ts'
import type { EmailPlace } from './report.ts'

/** The last requested action, possibly from an earlier visit. Updates it until it has finished. */
export function useOrdered(place: EmailPlace, action: MailboxActionKey, isEdited: () => boolean) {
  const [record, setRecord] = useState(() => openOrder(place, action))
  const { run, error } = useAction()
  const look = (signal?: AbortSignal) =>
    run('look', async () => {
      if (!record) return
      // The caller can set another record while a request is pending, so a late answer for id 7
      // leaves a displayed id 8 untouched.
      const show = (next: typeof record | null) =>
        setRecord((shown) => (shown?.id === record.id ? next : shown))
      try {
        show(await loadAction(record.id, signal))
      } catch (failure) {
        // If the user has edited the draft, keep it visible.
        if (isGone(failure) && !isEdited()) {
          // The effect that notes records skips null, so this entry has to be cleared explicitly.
          noteOrder(place, action, null)
          show(null)
        }
        throw failure
      }
    })
  // Lets the mount-only effect use the current `record` instead of the first one.
  const follow = useEffectEvent(() => look())
  useEffect(() => {
    void follow()
    return registerReload(() => follow())
  }, [])
  const note = useEffectEvent(() => record && noteOrder(place, action, record))
  useEffect(() => void note(), [record])
  usePoll(look, { everyMs: 4000, when: record !== null && isRunning(record) })
  return { record, setRecord, error }
}
