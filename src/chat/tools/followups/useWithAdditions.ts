import { useMemo, useSyncExternalStore } from 'react'
import type { ChatMessage } from '../../engine/records.ts'
import { useChatStore } from '../../useChat.tsx'
import { applyFollowupRuns } from './applyFollowupRuns.ts'

/** The messages with what the user has added to their requests; made anew only when one of both changes. */
export function useWithAdditions(messages: readonly ChatMessage[]): readonly ChatMessage[] {
  const chat = useChatStore()
  const { followups } = chat
  const isOn = useSyncExternalStore(followups.subscribe, followups.enabled)
  const runs = useSyncExternalStore(followups.subscribe, () => followups.getState().runs)
  return useMemo(() => {
    const workOn = ({ id, activityLog = [] }: ChatMessage) =>
      chat.answer(id)?.getActivity() ?? activityLog
    return isOn ? applyFollowupRuns(messages, runs, workOn) : messages
  }, [chat, isOn, messages, runs])
}
