import { useEffect, useState } from 'react'
import { usePoll, useStore } from '../../../kit/data/index.ts'
import { onAppEvent } from '../../../lib/events.ts'
import type { ChatState } from '../../engine/contract.ts'
import { useChatState, useChatStore } from '../../useChatState.tsx'
import { createWorkbenchStore } from './createWorkbenchStore.ts'

/**
 * Returns the store of a conversation's workbench and its state. While `isActive` is true, the list
 * of the assistant's work is kept up to date.
 */
export function useWorkbench(threadId: number, isActive: boolean) {
  const chat = useChatStore()
  const [workbench] = useState(() => createWorkbenchStore(threadId))
  const state = useStore(workbench)
  useEffect(() => workbench.dispose, [workbench])

  useEffect(() => {
    if (!isActive) return undefined
    // If the workbench was open before, update it without a loading state.
    void workbench.loadWorkbenchRecord(workbench.getState().record ? 'allInBackground' : 'all')
    const handleVisibilityChange = () => {
      if (!document.hidden) workbench.loadSoon('allInBackground')
    }
    document.addEventListener('visibilitychange', handleVisibilityChange)
    const cleanups = [
      () => document.removeEventListener('visibilitychange', handleVisibilityChange),
      onAppEvent('quorvin:resource-changed', ({ targets }) =>
        workbench.loadSoon(
          mayAffectWorkHistory(targets) ? 'allInBackground' : 'latestInBackground',
        ),
      ),
      subscribeToConversationChanges(chat, () => {
        if (workbench.getState().record) workbench.loadSoon('latestInBackground')
      }),
    ]
    return () => {
      for (const stop of cleanups) stop()
      workbench.cancelLoadSoon()
    }
  }, [workbench, chat, isActive])

  const isAnswering = useChatState(({ isSending }) => isSending)
  const isWorking =
    isAnswering ||
    state.record?.entries.some(({ raw_status: status = '' }) => ACTIVE_STATUSES.includes(status))
  usePoll(() => workbench.loadWorkbenchRecord('latestInBackground'), {
    everyMs: 45_000,
    enabled: isActive && isWorking === true,
  })
  return { state, workbench }
}

const ACTIVE_STATUSES = ['running', 'queued']

/**
 * Whether a change may affect files, memories or outputs. They are part of the history, which a
 * `latestInBackground` update doesn't load.
 */
const mayAffectWorkHistory = (changedTargets: unknown) =>
  Array.isArray(changedTargets) &&
  changedTargets.some((target) => /file|memory|artifact/.test(String(target)))

/** Calls `onChange` when messages are added or removed, and when an answer starts or ends. */
function subscribeToConversationChanges(
  chat: { getState(): ChatState; subscribe(changed: () => void): () => void },
  onChange: () => void,
): () => void {
  const getChatChangeKey = ({ messages, isSending }: ChatState) => `${messages.length}:${isSending}`
  let last = getChatChangeKey(chat.getState())
  return chat.subscribe(() => {
    const now = getChatChangeKey(chat.getState())
    if (now === last) return
    last = now
    onChange()
  })
}
