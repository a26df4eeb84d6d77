import { useMemo } from 'react'
import { useStore } from '../../../kit/data/index.ts'
import type { FollowupState } from '../../engine/ports.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { useChatStore } from '../../useChatState.tsx'
import { applyFollowupRuns } from './applyFollowupRuns.ts'
import { getFollowupsNotRemoved } from './runs.ts'

/** Returns the messages together with the follow-ups of their runs. */
export function useMessagesWithFollowups(messages: readonly ChatMessage[]): readonly ChatMessage[] {
  const chat = useChatStore()
  const { followups } = chat
  const runs = useStore(followups, getRunsWithFollowups)
  return useMemo(() => {
    const getActivityLog = ({ id, activityLog = [] }: ChatMessage) =>
      chat.getLiveAnswer(id)?.getActivity() ?? activityLog
    return applyFollowupRuns(messages, runs, getActivityLog)
  }, [chat, messages, runs])
}

/** Ignores other runs, so that their changes don't recreate the list of messages. */
const getRunsWithFollowups = ({ enabled, runs }: FollowupState) =>
  enabled ? runs.filter((run) => getFollowupsNotRemoved(run).length > 0) : []
