import type { ActivityEntry, ChatMessage, FollowupItem, FollowupRun } from '../../engine/records.ts'
import { getFollowupAnswerText, getRewrittenAnswer } from './followupAnswerText.ts'
import { getNonRemovedFollowups, isFollowupRunning } from './runs.ts'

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
    runs.filter((run) => getNonRemovedFollowups(run).length > 0).map((run) => [run.run_id, run]),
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
 * Returns the follow-ups of a run, each below an acknowledgement, and then the answer. The answer's
 * progress steps are distributed: each acknowledgement shows those until its follow-up was received,
 * and the answer shows the remaining ones.
 */
function createFollowupsAndAnswer(
  run: FollowupRun,
  answer: ChatMessage,
  messages: readonly ChatMessage[],
): ChatMessage[] {
  const items = getFollowupsWithAppliedStatus(run, answer)
  const originalRequest = messages.find(isMessageOfRun(run, 'user'))?.content
  const followupMessages = items.flatMap((item, index) => [
    createAcknowledgement(run, item, items.slice(0, index), answer),
    createFollowupMessage(run, item, originalRequest),
  ])
  const answerBelowFollowups: ChatMessage = {
    ...answer,
    ...getFollowupAnswerText({ run, answer, items }),
    ...getProgressSinceLastFollowup(items, answer),
    followupProgressSegment: true,
  }
  return [...followupMessages, answerBelowFollowups]
}

/** Returns the follow-ups of a run. Those that the answer includes have the status "applied". */
function getFollowupsWithAppliedStatus(run: FollowupRun, answer: ChatMessage): FollowupItem[] {
  const includedIds = getRewrittenAnswer(run, answer)?.item_ids
  const ids = Array.isArray(includedIds) ? includedIds.map(String) : []
  return getNonRemovedFollowups(run).map((item) =>
    ids.includes(String(item.id)) ? { ...item, status: 'applied' } : item,
  )
}

function createAcknowledgement(
  run: FollowupRun,
  item: FollowupItem,
  previousItems: readonly FollowupItem[],
  answer: ChatMessage,
): ChatMessage {
  const receivedAt = item.received_at_ms ?? undefined
  const { activityLog, thinkStartedAt } = getProgressSinceLastFollowup(previousItems, answer)
  return {
    id: `followup-ack-${run.run_id}-${item.id}`,
    storedId: null,
    role: 'assistant',
    content: previousItems.length === 0 ? FIRST_SAVED : NEXT_SAVED,
    created_at: item.created_at,
    isStreaming: false,
    followupNotice: true,
    activityLog: activityLog.filter(({ ts }) => receivedAt !== undefined && ts < receivedAt),
    thinkStartedAt,
    thinkEndedAt: receivedAt,
    workEndedAt: receivedAt,
  }
}

/**
 * Returns the answer's progress steps since the last of these follow-ups was received, or all steps
 * if there are no follow-ups.
 */
function getProgressSinceLastFollowup(
  items: readonly FollowupItem[],
  { activityLog = [], thinkStartedAt }: ChatMessage,
) {
  const receivedAt = items.findLast((item) => item.received_at_ms !== null)?.received_at_ms
  return {
    activityLog: activityLog.filter(({ ts }) => ts >= (receivedAt ?? -Infinity)),
    thinkStartedAt: receivedAt ?? thinkStartedAt,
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
