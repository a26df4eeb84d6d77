import { ActionError, Button, HintText, Toolbar } from '../../../kit/ui/index.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import type { CreativeReview, ReviewAction } from './review.ts'

interface ReviewDecisionFormProps {
  review: CreativeReview
  revision: number
  /** Whether a newer version exists. An older one can't be approved. */
  isOlder: boolean
  isDisabled: boolean
  /** Why the last decision couldn't be saved. */
  error: string | null
  onDecide: (action: ReviewAction) => void
}

/** Lets the user approve a version of a design, and lists the decisions of all reviewers. */
export function ReviewDecisionForm(props: ReviewDecisionFormProps) {
  const { review, revision, isOlder, isDisabled, error, onDecide } = props
  return (
    <CreativeTaskStep title="Is this version ready?" hint="optional">
      <p>
        Keep a record that this version is ready, or that it needs more work. Your decision appears
        below and stays with this exact version.
      </p>
      <HintText>
        This does not change the artwork, start edits, publish it, or notify a client. Use “Discuss
        with Quorvin” to plan changes from your feedback.
      </HintText>
      {isOlder && (
        <HintText>
          You are reviewing an older version. You can leave feedback; open the current version to
          approve it.
        </HintText>
      )}
      <Toolbar>
        <Button disabled={isDisabled || isOlder} onClick={() => onDecide('approve')}>
          Approve this version
        </Button>
        <Button disabled={isDisabled} onClick={() => onDecide('request_changes')}>
          Needs changes
        </Button>
        <Button tone="quiet" disabled={isDisabled} onClick={() => onDecide('withdraw')}>
          Clear my decision
        </Button>
      </Toolbar>
      <ActionError>{error}</ActionError>
      {review.decisions.length === 0 && (
        <HintText>No decision recorded for this version yet.</HintText>
      )}
      {review.decisions.map(({ user_id: user, author, action, created_at: time }) => (
        <p key={user}>
          {author || `Reviewer #${user}`} · {DECISION_LABELS[action] ?? action} · revision{' '}
          {revision} · {formatDateTime(time)}
        </p>
      ))}
    </CreativeTaskStep>
  )
}

const DECISION_LABELS: Readonly<Record<string, string>> = {
  approve: 'Approved',
  request_changes: 'Changes requested',
  withdraw: 'Decision withdrawn',
}
