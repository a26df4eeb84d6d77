import { useMemo, useSyncExternalStore } from 'react'
import type { ActivityEntry, ChatMessage } from '../../engine/records.ts'
import { useChatState, useChatStore } from '../../useChatState.tsx'
import { liveWorkbenchEntries } from './liveEntries.ts'

const NO_MESSAGES: readonly ChatMessage[] = []
const NO_STEPS: readonly ActivityEntry[] = []
const subscribeToNothing = () => () => {}

/**
 * Returns workbench entries for the displayed answers, including the one that is streaming. Empty
 * while the workbench is hidden.
 */
export function useWorkbenchEntriesFromChat(isActive: boolean) {
  const chat = useChatStore()
  const messages = useChatState((state) => (isActive ? state.messages : NO_MESSAGES))
  const streamingMessage = messages.find(({ isStreaming }) => isStreaming)
  const answer = streamingMessage ? chat.getLiveAnswer(streamingMessage.id) : null
  const steps = useSyncExternalStore(
    answer?.subscribe ?? subscribeToNothing,
    answer?.getActivity ?? (() => NO_STEPS),
  )
  return useMemo(
    () =>
      liveWorkbenchEntries(
        messages.map((message) =>
          message === streamingMessage ? { ...message, activityLog: steps } : message,
        ),
      ),
    [messages, streamingMessage, steps],
  )
}
