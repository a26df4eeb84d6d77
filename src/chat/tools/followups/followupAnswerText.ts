import type {
  ChatMessage,
  FollowupDisplay,
  FollowupItem,
  FollowupRun,
} from '../../engine/records.ts'
import { isFollowupRunning } from './runs.ts'

interface AnswerWithFollowups {
  run: FollowupRun
  answer: ChatMessage
  /** The answer as rewritten to include the follow-ups, or null if it wasn't rewritten. */
  display: FollowupDisplay | null
  items: readonly FollowupItem[]
}

/**
 * Returns the text to display as the answer of a run with follow-ups, and whether it's only a notice
 * from the app.
 */
export function getFollowupAnswerText(
  answerWithFollowups: AnswerWithFollowups,
): Pick<ChatMessage, 'content' | 'followupNotice'> {
  const { run, answer, display, items } = answerWithFollowups
  const notice = display ? null : getMissingAnswerNotice(answerWithFollowups)
  if (notice) return { content: notice, followupNotice: true }
  const text = display?.response || answer.content
  // The note says that a follow-up wasn't included in the answer. Add it only once the answer is
  // complete, because `content` doesn't contain the text of a streaming answer.
  const isComplete = !isFollowupRunning(run) && !answer.isStreaming
  const hasUnappliedFollowup = items.some(({ status }) => status !== 'applied')
  const note = isComplete && hasUnappliedFollowup ? getUnappliedFollowupNote(run) : ''
  return {
    content: [text, note].filter((part) => part && part.trim()).join('\n\n'),
    // If the answer has no text, only the note is displayed.
    followupNotice: !display && !answer.content.trim(),
  }
}

/**
 * Returns the text to display until the answer that includes the follow-ups has loaded. Null if no
 * such answer is expected.
 */
function getMissingAnswerNotice({ run, answer, items }: AnswerWithFollowups): string | null {
  const isBeingChecked = items.some(({ status }) => ['pending', 'considering'].includes(status))
  if (isFollowupRunning(run) && isBeingChecked) return CHECKING
  if (!items.some(({ status }) => status === 'applied')) return null
  // Null means that the service has confirmed that there is no rewritten answer.
  return answer.followupDisplay === null ? NOT_LOADED : LOADING
}

const getUnappliedFollowupNote = ({ status }: FollowupRun) =>
  ['stopped', 'failed', 'interrupted'].includes(status) ? ENDED_EARLY : NOT_INCLUDED

const CHECKING =
  "I've received your addition. I'll check whether I can include it in this response."
const LOADING = 'Your addition was incorporated. Loading the updated response…'
const NOT_LOADED =
  'Your addition was incorporated, but I could not load the revised answer here. Please reopen this conversation.'
const ENDED_EARLY =
  'The additions marked “Saved · not applied” were not applied. Check the original result before continuing.'
const NOT_INCLUDED =
  'Your added details were saved but were not included. Use “Continue with these details” to send them with the original request. Quorvin will check what was already completed first.'
