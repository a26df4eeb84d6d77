import { useEffect, useEffectEvent } from 'react'
import { useLoad, usePoll } from '../../../kit/data/index.ts'
import { onAppEvent } from '../../../lib/events.ts'
import {
  loadInboxControls,
  loadOlderMailboxActivity,
  type InboxControls,
  type MailboxAction,
} from './mailbox.ts'

/** Loads the settings and activity of an inbox, and keeps them up to date. */
export function useInboxControls(uuid: string) {
  const controls = useLoad<InboxControls>(['inbox controls', uuid], async (signal, previous) => {
    const fresh = await loadInboxControls(uuid, signal)
    if (!previous) return fresh
    // The response only contains the latest actions. Keep the older ones that are already displayed,
    // and `next_before`, which is the cursor for loading those that follow them.
    return {
      ...fresh,
      actions: appendOlderActions(fresh.actions, previous.actions),
      next_before: previous.next_before,
    }
  })
  const reloadControls = useEffectEvent(() => {
    if (!document.hidden) void controls.reload()
  })
  useEffect(() => onAppEvent('quorvin:email-preferences-updated', () => reloadControls()), [])
  usePoll(() => controls.reload(), { everyMs: 15_000 })

  /**
   * Shows the new state of an assistant's action immediately, in each list that contains the
   * action.
   */
  const replaceAction = (updatedAction: MailboxAction) => {
    const updateList = (actions: readonly MailboxAction[]) =>
      actions.map((action) => (action.id === updatedAction.id ? updatedAction : action))
    controls.setData((current) => ({
      ...current,
      pending: updateList(current.pending),
      actions: updateList(current.actions),
    }))
  }
  const showOlderActivity = async () => {
    const { next_before: olderActivityCursor } = await controls.waitForData()
    const older = await loadOlderMailboxActivity(uuid, olderActivityCursor)
    controls.setData((current) => ({
      ...current,
      actions: appendOlderActions(current.actions, older.actions),
      next_before: older.next_before,
    }))
  }

  return { controls, replaceAction, showOlderActivity }
}

const appendOlderActions = (newer: readonly MailboxAction[], older: readonly MailboxAction[]) => {
  const newerIds = new Set(newer.map(({ id }) => id))
  return [...newer, ...older.filter(({ id }) => !newerIds.has(id))]
}
