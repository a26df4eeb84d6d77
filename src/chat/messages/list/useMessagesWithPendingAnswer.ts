import { useMemo } from 'react'
import { useStore } from '../../../kit/data/index.ts'
import type { FollowupState } from '../../engine/ports.ts'
import type { ChatMessage } from '../../engine/records.ts'
import { useChatStore } from '../../useChatState.tsx'

/**
 * Adds an empty answer below a question that the service is still working on, for users who return
 * during the answer.
 */
export function useMessagesWithPendingAnswer(
  messages: readonly ChatMessage[],
): readonly ChatMessage[] {
  const { followups } = useChatStore()
  const question = useStore(followups, (facts) => findMessageBeingAnswered(messages, facts))
  return useMemo(() => {
    if (!question) return messages
    // Compare IDs, because the message may have been replaced by a new object.
    const questionIndex = messages.findIndex(({ id }) => id === question.id)
    return messages.toSpliced(questionIndex + 1, 0, createPendingAnswer(question))
  }, [messages, question])
}

/**
 * Finds the last question if the service is still answering it. Ignores questions sent by this
 * page, because their answer is already in the list or was stopped.
 */
function findMessageBeingAnswered(
  messages: readonly ChatMessage[],
  { enabled, runs }: FollowupState,
) {
  const question = messages.findLast(
    ({ role, clientRequestId }) => role === 'user' && clientRequestId,
  )
  if (!enabled || !question || question.locallySubmittedAt) return undefined
  const { clientRequestId } = question
  const isRunning = runs.some((run) => run.run_id === clientRequestId && run.status === 'running')
  const isAnswered = messages.some(
    (message) => message.role === 'assistant' && message.clientRequestId === clientRequestId,
  )
  return isRunning && !isAnswered ? question : undefined
}

const createPendingAnswer = ({ clientRequestId, created_at }: ChatMessage): ChatMessage => ({
  id: `answer-to-${clientRequestId}`,
  storedId: null,
  role: 'assistant',
  content: '',
  created_at,
  isStreaming: true,
  clientRequestId,
})
