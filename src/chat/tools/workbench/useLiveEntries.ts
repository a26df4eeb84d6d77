import { useMemo, useSyncExternalStore } from 'react'
import type { ActivityEntry, ChatMessage } from '../../engine/records.ts'
import { useChat, useChatStore } from '../../useChat.tsx'
import { liveWorkbenchEntries } from './liveEntries.ts'

const NO_MESSAGES: readonly ChatMessage[] = []
const NO_STEPS: readonly ActivityEntry[] = []
const never = () => () => {}

/**
 * Entries from the answers, including the one that is streaming. Empty while the workbench is
 * hidden.
 */
export function useLiveEntries(isActive: boolean) {
  const chat = useChatStore()
  const messages = useChat((state) => (isActive ? state.messages : NO_MESSAGES))
  const coming = messages.find(({ isStreaming }) => isStreaming)
  const answer = coming ? chat.answer(coming.id) : null
  const steps = useSyncExternalStore(
    answer?.subscribe ?? never,
    answer?.getActivity ?? (() => NO_STEPS),
  )
  return useMemo(
    () =>
      liveWorkbenchEntries(
        messages.map((message) =>
          message === coming ? { ...message, activityLog: steps } : message,
        ),
      ),
    [messages, coming, steps],
  )
}
