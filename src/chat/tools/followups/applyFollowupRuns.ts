import type { ActivityEntry, ChatMessage, FollowupItem, FollowupRun } from '../../engine/records.ts'
import { getFollowupAnswerText, getRewrittenAnswer } from './followupAnswerText.ts'
import { getFollowupsNotRemoved, isFollowupRunning } from './runs.ts'

/**
 * Inserts the follow-ups of each run between the user's message and its answer.
 * `getActivityLog` returns the progress steps of an answer that is still streaming.
 */
export function applyFollowupRuns(
  messages: readonly ChatMessage[],
  runs: readonly FollowupRun[],
  getActivityLog: (answer: ChatMessage) => readonly ActivityEntry[] = getStoredActivityLog,
): readonly ChatMessage[] {
  const runsById = new Map(
    runs.filter((run) => getFollowupsNotRemoved(run).length > 0).map((run) => [run.run_id, run]),
  )
  if (!messages.some(({ clientRequestId = '' }) => runsById.has(clientRequestId))) return messages
  return messages.flatMap((message) => {
    const run = runsById.get(message.clientRequestId ?? '')
    if (!run) return message
    const answer = findAnswerOfRun(run, messages)
    if (message === answer) {
      const answerWithLog = { ...answer, activityLog: getActivityLog(answer) }
      return createFollowupsAndAnswer(run, answerWithLog, messages)
    }
    if (message.role === 'user' && !answer) {
      const placeholder = createPlaceholderAnswer(run, message)
      return [message, ...createFollowupsAndAnswer(run, placeholder, messages)]
    }
    return message
  })
}

const getStoredActivityLog = ({ activityLog = [] }: ChatMessage) => activityLog

/**
 * Returns the answer that was rewritten to include the follow-ups, or the run's last answer if none
 * was rewritten.
 */
function findAnswerOfRun(
  run: FollowupRun,
  messages: readonly ChatMessage[],
): ChatMessage | undefined {
  const answers = messages.filter(isMessageOfRun(run, 'assistant'))
  return answers.find((answer) => getRewrittenAnswer(run, answer)) ?? answers.at(-1)
}

const isMessageOfRun =
  (run: FollowupRun, role: ChatMessage['role']) =>
  (message: ChatMessage): boolean =>
    message.role === role && message.clientRequestId === run.run_id

/**
 * Creates a placeholder for an answer that is missing after a reload, because the run hasn't ended
 * yet.
 */
const createPlaceholderAnswer = (run: FollowupRun, { created_at }: ChatMessage): ChatMessage => ({
  id: `followup-answer-${run.run_id}`,
  storedId: null,
  role: 'assistant',
  content: '',
  created_at,
  isStreaming: isFollowupRunning(run),
  clientRequestId: run.run_id,
})

/**
 * Returns the follow-ups of a run and its answer. The progress steps of the answer are distributed:
 *
 * - acknowledgement 1, with the steps until follow-up 1 was received
 * - follow-up 1
 * - acknowledgement 2, with the steps from then on until follow-up 2 was received
 * - follow-up 2
 * - the answer, with the remaining steps
 */
function createFollowupsAndAnswer(
  run: FollowupRun,
  answer: ChatMessage,
  messages: readonly ChatMessage[],
): ChatMessage[] {
  const items = getFollowupsWithAppliedStatus(run, answer)
  const originalRequest = messages.find(isMessageOfRun(run, 'user'))?.content
  const followupMessages: ChatMessage[] = []
  /** When the previous follow-up was received, in ms. */
  let previousReceivedAt = -Infinity
  for (const item of items) {
    // If it isn't known when the follow-up was received, its acknowledgement shows no steps.
    const receivedAt = item.received_at_ms ?? previousReceivedAt
    const text = item === items[0] ? FIRST_SAVED : NEXT_SAVED
    const progress = getProgressBetween(answer, previousReceivedAt, receivedAt)
    followupMessages.push(
      createAcknowledgement(run, item, text, progress),
      createFollowupMessage(run, item, originalRequest),
    )
    previousReceivedAt = receivedAt
  }
  const answerBelowFollowups: ChatMessage = {
    ...answer,
    ...getFollowupAnswerText({ run, answer, items }),
    ...getProgressBetween(answer, previousReceivedAt, Infinity),
    followupProgressSegment: true,
  }
  return [...followupMessages, answerBelowFollowups]
}

/** Returns the follow-ups of a run. Those that the answer includes have the status "applied". */
function getFollowupsWithAppliedStatus(run: FollowupRun, answer: ChatMessage): FollowupItem[] {
  const includedIds = getRewrittenAnswer(run, answer)?.item_ids
  const ids = Array.isArray(includedIds) ? includedIds.map(String) : []
  return getFollowupsNotRemoved(run).map((item) =>
    ids.includes(String(item.id)) ? { ...item, status: 'applied' } : item,
  )
}

/** Returns the progress steps of an answer from `start` until just before `end`, in ms. */
const getProgressBetween = (
  { activityLog = [], thinkStartedAt }: ChatMessage,
  start: number,
  end: number,
) => ({
  activityLog: activityLog.filter(({ ts }) => ts >= start && ts < end),
  thinkStartedAt: start === -Infinity ? thinkStartedAt : start,
})

function createAcknowledgement(
  run: FollowupRun,
  item: FollowupItem,
  text: string,
  progress: ReturnType<typeof getProgressBetween>,
): ChatMessage {
  const receivedAt = item.received_at_ms ?? undefined
  return {
    id: `followup-ack-${run.run_id}-${item.id}`,
    storedId: null,
    role: 'assistant',
    content: text,
    created_at: item.created_at,
    isStreaming: false,
    followupNotice: true,
    ...progress,
    thinkEndedAt: receivedAt,
    workEndedAt: receivedAt,
  }
}

const createFollowupMessage = (
  run: FollowupRun,
  item: FollowupItem,
  originalRequest: string | undefined,
): ChatMessage => ({
  id: `followup-${run.run_id}-${item.id}`,
  storedId: null,
  role: 'user',
  content: item.text,
  created_at: item.created_at,
  isStreaming: false,
  followupEntry: { run, item, originalRequest },
})

const FIRST_SAVED =
  "I'm working on your request. Your added detail was saved; I'll show whether it was included."
const NEXT_SAVED =
  "Your additional detail was saved. I'll check whether I can include it in this response."
