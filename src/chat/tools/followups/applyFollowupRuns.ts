import type {
  ActivityEntry,
  ChatMessage,
  FollowupDisplay,
  FollowupItem,
  FollowupRun,
} from '../../engine/records.ts'
import { getFollowupAnswerText } from './followupAnswerText.ts'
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
    const answer = findRunAnswer(run, messages)
    if (message === answer) {
      const answerWithLog = { ...answer, activityLog: getActivityLog(answer) }
      return createMessagesWithFollowups(run, answerWithLog, messages)
    }
    if (message.role === 'user' && !answer) {
      const placeholder = createPlaceholderAnswer(run, message)
      return [message, ...createMessagesWithFollowups(run, placeholder, messages)]
    }
    return message
  })
}

const getStoredActivityLog = ({ activityLog = [] }: ChatMessage) => activityLog

/**
 * Returns the follow-ups of a run, and its answer below them. Above each follow-up, an
 * acknowledgement shows the progress steps until the follow-up was received. The answer only shows
 * the remaining steps.
 */
function createMessagesWithFollowups(
  run: FollowupRun,
  answer: ChatMessage,
  messages: readonly ChatMessage[],
): ChatMessage[] {
  const rewrittenAnswer = getRewrittenAnswer(run, answer)
  const items = markAppliedFollowups(run, rewrittenAnswer)
  const originalRequest = messages.find(isMessageOfRun(run, 'user'))?.content
  const followupMessages: ChatMessage[] = []
  /** When the previous follow-up was received. Undefined before the first one. */
  let previousReceivedAt: number | undefined
  for (const item of items) {
    const receivedAt = item.received_at_ms ?? undefined
    const acknowledgement: ChatMessage = {
      ...createAcknowledgement(run, item, followupMessages.length === 0),
      activityLog:
        receivedAt === undefined
          ? []
          : getActivityEntriesBetween(answer.activityLog, previousReceivedAt, receivedAt),
      thinkStartedAt: previousReceivedAt ?? answer.thinkStartedAt,
      thinkEndedAt: receivedAt,
      workEndedAt: receivedAt,
    }
    followupMessages.push(acknowledgement, createFollowupMessage(run, item, originalRequest))
    previousReceivedAt = receivedAt ?? previousReceivedAt
  }
  const answerAfterFollowups: ChatMessage = {
    ...answer,
    ...getFollowupAnswerText({ run, answer, rewrittenAnswer, items }),
    activityLog: getActivityEntriesBetween(answer.activityLog, previousReceivedAt, Infinity),
    thinkStartedAt: previousReceivedAt ?? answer.thinkStartedAt,
    followupProgressSegment: true,
  }
  return [...followupMessages, answerAfterFollowups]
}

const getActivityEntriesBetween = (
  log: readonly ActivityEntry[] = [],
  from: number | undefined = -Infinity,
  to: number,
) => log.filter(({ ts }) => ts >= from && ts < to)

const FIRST_SAVED =
  "I'm working on your request. Your added detail was saved; I'll show whether it was included."
const NEXT_SAVED =
  "Your additional detail was saved. I'll check whether I can include it in this response."

const createAcknowledgement = (
  run: FollowupRun,
  item: FollowupItem,
  isFirst: boolean,
): ChatMessage => ({
  id: `followup-ack-${run.run_id}-${item.id}`,
  storedId: null,
  role: 'assistant',
  content: isFirst ? FIRST_SAVED : NEXT_SAVED,
  created_at: item.created_at,
  isStreaming: false,
  followupNotice: true,
})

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

const isMessageOfRun =
  (run: FollowupRun, role: ChatMessage['role']) =>
  (message: ChatMessage): boolean =>
    message.role === role && message.clientRequestId === run.run_id

/**
 * Returns the answer that was rewritten to include the follow-ups, or the run's last answer if none
 * was rewritten.
 */
function findRunAnswer(
  run: FollowupRun,
  messages: readonly ChatMessage[],
): ChatMessage | undefined {
  const answers = messages.filter(isMessageOfRun(run, 'assistant'))
  return answers.find((answer) => getRewrittenAnswer(run, answer)) ?? answers.at(-1)
}

/** Returns the answer as rewritten to include the follow-ups, or null if it wasn't rewritten. */
const getRewrittenAnswer = (
  run: FollowupRun,
  { followupDisplay }: ChatMessage,
): FollowupDisplay | null => (followupDisplay?.run_id === run.run_id ? followupDisplay : null)

/** Returns the follow-ups of a run. Those that the answer includes are marked as applied. */
function markAppliedFollowups(
  run: FollowupRun,
  rewrittenAnswer: FollowupDisplay | null,
): FollowupItem[] {
  const itemIds = rewrittenAnswer?.item_ids
  const ids = Array.isArray(itemIds) ? itemIds.map(String) : []
  return getNonRemovedFollowups(run).map((item) =>
    ids.includes(String(item.id)) ? { ...item, status: 'applied' } : item,
  )
}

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
