import { useMemo } from 'react'
import { useStore } from '../../../kit/data/index.ts'
import type { FollowupState } from '../../engine/ports.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { useChatStore } from '../../useChat.tsx'
import { applyFollowupRuns } from './applyFollowupRuns.ts'
import { getAdditions } from './runs.ts'

/**
 * Returns the messages with the additions to their requests. The list is only recreated when
 * something has changed.
 */
export function useMessagesWithAdditions(messages: readonly ChatMessage[]): readonly ChatMessage[] {
  const chat = useChatStore()
  const { followups } = chat
  const runs = useStore(followups, getRunsWithAdditions)
  return useMemo(() => {
    const getActivityLog = ({ id, activityLog = [] }: ChatMessage) =>
      chat.answer(id)?.getActivity() ?? activityLog
    return applyFollowupRuns(messages, runs, getActivityLog)
  }, [chat, messages, runs])
}

const getRunsWithAdditions = ({ enabled, runs }: FollowupState) =>
  enabled ? runs.filter((run) => getAdditions(run).length > 0) : []
