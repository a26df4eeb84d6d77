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
  /** The run's follow-ups. Those that the answer includes have the status "applied". */
  items: readonly FollowupItem[]
}

/**
 * Returns the text to display as the answer of a run with follow-ups, and whether it's only a notice
 * from the app.
 */
export function getFollowupAnswerText(
  answerWithFollowups: AnswerWithFollowups,
): Pick<ChatMessage, 'content' | 'followupNotice'> {
  const { run, answer } = answerWithFollowups
  const unappliedNote = getUnappliedFollowupNote(answerWithFollowups)
  const rewrittenAnswer = getRewrittenAnswer(run, answer)
  if (rewrittenAnswer)
    return {
      content: joinParagraphs(rewrittenAnswer.response || answer.content, unappliedNote),
      followupNotice: false,
    }
  const statusText = getRewriteStatusText(answerWithFollowups)
  if (statusText) return { content: statusText, followupNotice: true }
  return {
    content: joinParagraphs(answer.content, unappliedNote),
    // If the answer has no text, only the note is displayed.
    followupNotice: !answer.content.trim(),
  }
}

/**
 * Returns the answer as rewritten to include the run's follow-ups. Null if it wasn't rewritten, if
 * the rewritten answer hasn't loaded yet, or if it belongs to another run.
 */
export const getRewrittenAnswer = (
  run: FollowupRun,
  { followupDisplay }: ChatMessage,
): FollowupDisplay | null => (followupDisplay?.run_id === run.run_id ? followupDisplay : null)

/**
 * Whether the service has no rewritten answer. If `followupDisplay` is undefined, it may still load.
 */
const isRewrittenAnswerMissing = ({ followupDisplay }: ChatMessage): boolean =>
  followupDisplay === null

const joinParagraphs = (...paragraphs: string[]) =>
  paragraphs.filter((paragraph) => paragraph.trim()).join('\n\n')

/**
 * Returns a note for below the answer if it doesn't include all follow-ups. Returns an empty text
 * until the answer is complete, because `content` doesn't contain the text of a streaming answer.
 */
function getUnappliedFollowupNote({ run, answer, items }: AnswerWithFollowups): string {
  if (isFollowupRunning(run) || answer.isStreaming) return ''
  if (items.every(({ status }) => status === 'applied')) return ''
  return ['stopped', 'failed', 'interrupted'].includes(run.status) ? ENDED_EARLY : NOT_INCLUDED
}

/**
 * Returns the text to display until the answer that includes the follow-ups has loaded. Null if no
 * such answer is expected.
 */
function getRewriteStatusText({ run, answer, items }: AnswerWithFollowups): string | null {
  const isBeingChecked = items.some(({ status }) => ['pending', 'considering'].includes(status))
  if (isFollowupRunning(run) && isBeingChecked) return CHECKING
  if (!items.some(({ status }) => status === 'applied')) return null
  return isRewrittenAnswerMissing(answer) ? NOT_LOADED : LOADING
}

const CHECKING =
  "I've received your addition. I'll check whether I can include it in this response."
const LOADING = 'Your addition was incorporated. Loading the updated response…'
const NOT_LOADED =
  'Your addition was incorporated, but I could not load the revised answer here. Please reopen this conversation.'
const ENDED_EARLY =
  'The additions marked “Saved · not applied” were not applied. Check the original result before continuing.'
const NOT_INCLUDED =
  'Your added details were saved but were not included. Use “Continue with these details” to send them with the original request. Quorvin will check what was already completed first.'
