import type {
  ActivityEntry,
  ChatMessage,
  FollowupDisplay,
  FollowupItem,
  FollowupRun,
} from '../../engine/records.ts'
import { getNonRemovedFollowups, isFollowupRunning } from './runs.ts'

/**
 * Inserts the follow-ups of each run between the user's message and its answer.
 * `getActivityLog` returns the progress steps of an answer that is still streaming.
 */
export function applyFollowupRuns(
  messages: readonly ChatMessage[],
  runs: readonly FollowupRun[],
  getActivityLog = ({ activityLog = [] }: ChatMessage): readonly ActivityEntry[] => activityLog,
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

/** Returns the follow-ups of a run, and its answer below them. */
function createMessagesWithFollowups(
  run: FollowupRun,
  answer: ChatMessage,
  messages: readonly ChatMessage[],
): ChatMessage[] {
  const originalRequest = messages.find(isPartOf(run, 'user'))?.content
  return [
    ...createFollowupMessages(run, answer, originalRequest),
    getAnswerAfterFollowups(run, answer),
  ]
}

const isPartOf =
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
  const answers = messages.filter(isPartOf(run, 'assistant'))
  return answers.find((answer) => getFollowupDisplay(run, answer)) ?? answers.at(-1)
}

const getFollowupDisplay = (
  run: FollowupRun,
  { followupDisplay }: ChatMessage,
): FollowupDisplay | null => (followupDisplay?.run_id === run.run_id ? followupDisplay : null)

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

/** Returns the follow-ups of a run. Those that the answer includes are marked as applied. */
function markAppliedFollowups(run: FollowupRun, answer: ChatMessage): FollowupItem[] {
  const itemIds = getFollowupDisplay(run, answer)?.item_ids
  const ids = Array.isArray(itemIds) ? itemIds.map(String) : []
  return getNonRemovedFollowups(run).map((item) =>
    ids.includes(String(item.id)) ? { ...item, status: 'applied' } : item,
  )
}

/**
 * Creates two messages for each follow-up: an acknowledgement with the progress steps until the
 * follow-up was received, and the follow-up itself.
 */
function createFollowupMessages(
  run: FollowupRun,
  answer: ChatMessage,
  originalRequest: string | undefined,
): ChatMessage[] {
  const messages: ChatMessage[] = []
  let lastReceivedAt = -Infinity
  /** When the assistant started to work on the current part of the request. */
  let startedAt = answer.thinkStartedAt
  for (const item of markAppliedFollowups(run, answer)) {
    const receivedAt = item.received_at_ms ?? undefined
    const key = `${run.run_id}-${item.id}`
    const sharedFields = { storedId: null, created_at: item.created_at, isStreaming: false }
    const acknowledgement: ChatMessage = {
      ...sharedFields,
      id: `followup-ack-${key}`,
      role: 'assistant',
      content: messages.length === 0 ? FIRST_SAVED : NEXT_SAVED,
      followupNotice: true,
      activityLog:
        receivedAt === undefined
          ? []
          : getActivityEntriesBetween(answer.activityLog, lastReceivedAt, receivedAt),
      thinkStartedAt: startedAt,
      thinkEndedAt: receivedAt,
      workEndedAt: receivedAt,
    }
    const followup: ChatMessage = {
      ...sharedFields,
      id: `followup-${key}`,
      role: 'user',
      content: item.text,
      followupEntry: { run, item, originalRequest },
    }
    messages.push(acknowledgement, followup)
    if (receivedAt !== undefined) {
      lastReceivedAt = receivedAt
      startedAt = receivedAt
    }
  }
  return messages
}

const getActivityEntriesBetween = (log: readonly ActivityEntry[] = [], from: number, to: number) =>
  log.filter(({ ts }) => ts >= from && ts < to)

function getAnswerAfterFollowups(run: FollowupRun, answer: ChatMessage): ChatMessage {
  const items = markAppliedFollowups(run, answer)
  const lastReceivedAt = items.findLast(
    ({ received_at_ms }) => received_at_ms !== null,
  )?.received_at_ms
  return {
    ...answer,
    ...getAnswerOrFollowupNotice(run, answer, items),
    activityLog: getActivityEntriesBetween(
      answer.activityLog,
      lastReceivedAt ?? -Infinity,
      Infinity,
    ),
    thinkStartedAt: lastReceivedAt ?? answer.thinkStartedAt,
    followupProgressSegment: true,
  }
}

function getAnswerOrFollowupNotice(
  run: FollowupRun,
  answer: ChatMessage,
  items: readonly FollowupItem[],
): Pick<ChatMessage, 'content' | 'followupNotice'> {
  const display = getFollowupDisplay(run, answer)
  const notice = display ? null : getMissingAnswerNotice(run, answer, items)
  if (notice) return { content: notice, followupNotice: true }
  const text = display?.response || answer.content
  // The note says that a follow-up wasn't included in the answer. Add it only once the answer is
  // complete, because `content` doesn't contain the text of a streaming answer.
  const isComplete = !isFollowupRunning(run) && !answer.isStreaming
  const hasUnappliedFollowup = items.some(({ status }) => status !== 'applied')
  const note = isComplete && hasUnappliedFollowup ? getUnappliedFollowupNote(run) : ''
  return {
    content: [text, note].filter((part) => part && part.trim()).join('\n\n'),
    followupNotice: !display && !answer.content.trim(),
  }
}

/**
 * Returns the text to display until the answer that includes the follow-ups has loaded. Null if no
 * such answer is expected.
 */
function getMissingAnswerNotice(
  run: FollowupRun,
  answer: ChatMessage,
  items: readonly FollowupItem[],
): string | null {
  const isBeingChecked = items.some(({ status }) => ['pending', 'considering'].includes(status))
  if (isFollowupRunning(run) && isBeingChecked) return CHECKING
  if (!items.some(({ status }) => status === 'applied')) return null
  return answer.followupDisplay === null ? NOT_LOADED : LOADING
}

const getUnappliedFollowupNote = ({ status }: FollowupRun) =>
  ['stopped', 'failed', 'interrupted'].includes(status) ? ENDED_EARLY : NOT_INCLUDED

const FIRST_SAVED =
  "I'm working on your request. Your added detail was saved; I'll show whether it was included."
const NEXT_SAVED =
  "Your additional detail was saved. I'll check whether I can include it in this response."
const CHECKING =
  "I've received your addition. I'll check whether I can include it in this response."
const LOADING = 'Your addition was incorporated. Loading the updated response…'
const NOT_LOADED =
  'Your addition was incorporated, but I could not load the revised answer here. Please reopen this conversation.'
const ENDED_EARLY =
  'The additions marked “Saved · not applied” were not applied. Check the original result before continuing.'
const NOT_INCLUDED =
  'Your added details were saved but were not included. Use “Continue with these details” to send them with the original request. Quorvin will check what was already completed first.'
