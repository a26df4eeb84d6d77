/*
 * Displays a QA review in the inspector and lets a human judge it, record whether the problem
 * could be reproduced, or copy the user's messages. The review is owned by the parent: each change
 * is sent to the server, and the review that comes back goes to `onChanged`, which leads to a new
 * render. The brief button takes part in the same flow, because it receives the same action and
 * runner function.
 */
import { useActionRunner, useCopyToClipboard } from '../../../kit/data/index.ts'
import {
  expandAncestorsAndScroll,
  Button,
  HintText,
  promptUser,
  ActionError,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { CoderBriefButton } from '../qa/CoderBriefButton.tsx'
import {
  recordHumanVerdict,
  getReviewStatusText,
  saveReproduction,
  getUserMessagesAsText,
  type QaReview,
} from '../qa/reviews.ts'

interface ReviewBoxProps {
  review: QaReview
  onChanged: (review: QaReview) => void
}

/**
 * The first value is saved as the decision and also names the action, so only the button that was
 * clicked is busy.
 */
const DECISIONS = [
  ['agree', 'Agree'],
  ['disagree', 'Disagree'],
] as const
const REPLAYS = [
  ['confirmed', 'Reproduced'],
  ['not_reproduced', 'Not reproduced'],
  ['blocked', 'Blocked'],
] as const

export function QaReviewDetails({ review, onChanged }: ReviewBoxProps) {
  // Separate from the inspector's own action, so errors of these buttons are displayed inside this
  // box.
  const action = useActionRunner()
  const { result: copyResult, copy } = useCopyToClipboard()
  // The confidence is a fraction: 0.876 is displayed as 88%. Null hides the figure, but 0 is
  // displayed as 0%.
  const { review_confidence: confidence, review_json: result } = review
  // `onChanged` runs only after the work has succeeded. If it fails, the parent keeps the previous
  // review.
  const runReviewAction = (name: string, work: () => Promise<QaReview>) =>
    void action.run(name, async () => onChanged(await work()))
  const turns = getUserMessagesAsText(review)
  return (
    <section
      ref={expandAncestorsAndScroll}
      className="qv-inspector-review qv-shape-container"
      aria-label="Review"
    >
      <h3>
        Reviewer: {review.review_verdict || review.review_status}{' '}
        {confidence !== null && <small>{Math.round(confidence * 100)}%</small>}
      </h3>
      <p className="qv-inspector-words">{result.summary || review.review_error}</p>
      <p>Candidate: {result.likely_cause.file_pointer || 'unresolved'}</p>
      <HintText>{getReviewStatusText(review)}</HintText>
      <Toolbar>
        {DECISIONS.map(([decision, label]) => (
          <Button
            key={decision}
            size="small"
            busy={action.isBusy(decision)}
            onClick={() => {
              // The notes are optional: null from the prompt becomes an empty text, and the
              // decision is still saved.
              const notes = promptUser('Optional QA notes:', '') ?? ''
              runReviewAction(decision, () => recordHumanVerdict(review, decision, notes))
            }}
          >
            {label}
          </Button>
        ))}
        {turns && (
          <Button size="small" onClick={() => void copy(turns)}>
            {copyResult ?? 'Copy original user turns'}
          </Button>
        )}
        {REPLAYS.map(([status, label]) => (
          <Button
            key={status}
            size="small"
            busy={action.isBusy(status)}
            onClick={() => {
              const notes = promptUser('Optional reproduction notes:', '') ?? ''
              runReviewAction(status, () => saveReproduction(review, status, notes))
            }}
          >
            {label}
          </Button>
        ))}
        <CoderBriefButton review={review} action={action} runReviewAction={runReviewAction} />
      </Toolbar>
      <ActionError>{action.error}</ActionError>
      <HintText>
        The model verdict is advisory until a human agrees, disagrees, or edits it.
      </HintText>
    </section>
  )
}
