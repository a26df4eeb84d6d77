import { useEffect, useState } from 'react'
import { usePoll, useStore } from '../../../kit/data/index.ts'
import { listen } from '../../../lib/events.ts'
import type { ChatState } from '../../engine/contract.ts'
import { useChat, useChatStore } from '../../useChat.tsx'
import { createWorkbench } from './createWorkbench.ts'

/** The record of a conversation's work, which is kept up to date while it's visible. */
export function useWorkbench(threadId: number, isActive: boolean) {
  const chat = useChatStore()
  const [workbench] = useState(() => createWorkbench(threadId))
  const state = useStore(workbench)
  useEffect(() => workbench.dispose, [workbench])

  useEffect(() => {
    if (!isActive) return undefined
    void workbench.load(workbench.getState().record ? 'reconcile' : 'replace')
    const onVisible = () => {
      if (!document.hidden) workbench.loadSoon('reconcile')
    }
    document.addEventListener('visibilitychange', onVisible)
    const stops = [
      listen('quorvin:resource-changed', ({ targets }) =>
        workbench.loadSoon(touchesHistory(targets) ? 'reconcile' : 'quiet'),
      ),
      onTurn(chat, () => {
        if (workbench.getState().record) workbench.loadSoon()
      }),
    ]
    return () => {
      document.removeEventListener('visibilitychange', onVisible)
      for (const stop of stops) stop()
      workbench.cancelLoadSoon()
    }
  }, [workbench, chat, isActive])

  const isAnswering = useChat(({ isSending }) => isSending)
  const isWorking =
    isAnswering || state.record?.entries.some(({ raw_status: is = '' }) => UNDER_WAY.includes(is))
  usePoll(() => workbench.load('quiet'), { everyMs: 45_000, when: isActive && isWorking === true })
  return { state, workbench }
}

const UNDER_WAY = ['running', 'queued']

/** Files, memories and outputs may also be in the history, which a `quiet` update doesn't load. */
const touchesHistory = (targets: unknown) =>
  Array.isArray(targets) && targets.some((target) => /file|memory|artifact/.test(String(target)))

/** Calls `changed` when messages are added or removed, and when an answer starts or ends. */
function onTurn(
  chat: { getState(): ChatState; subscribe(changed: () => void): () => void },
  changed: () => void,
): () => void {
  const read = ({ messages, isSending }: ChatState) => `${messages.length}:${isSending}`
  let last = read(chat.getState())
  return chat.subscribe(() => {
    const now = read(chat.getState())
    if (now === last) return
    last = now
    changed()
  })
}
