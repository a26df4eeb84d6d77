/*
 * Displays the QA review that belongs to a bug report and lets a human run it, judge it or open it
 * in the inspector. It starts with the review it was given, loads the current one by id, and
 * replaces that with the result of each action. The parent is told about changes, so that it can
 * update its own data. The inspector is reached through an app event instead of a direct call.
 */
import { useState } from 'react'
import { useActionRunner, useLoad } from '../../../kit/data/index.ts'
import { Badge, Button, HintText, promptUser, ActionError, Toolbar } from '../../../kit/ui/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import { CoderBriefButton } from './CoderBriefButton.tsx'
import {
  recordHumanVerdict,
  getReviewStatusText,
  loadReview,
  runQaReview,
  getReviewVerdictBadge,
  type QaReview,
} from './reviews.ts'

interface BugQaReviewBoxProps {
  initial: QaReview
  canInspect: boolean
  onInspect: () => void
  onChanged: () => void
}

/** The AI model's review of a bug report, with buttons for a human to confirm or reject it. */
export function BugQaReviewBox(props: BugQaReviewBoxProps) {
  const { initial, canInspect, onInspect, onChanged } = props
  const load = useLoad(['qa review', initial.uuid], (signal) => loadReview(initial.uuid, signal))
  const [changedReview, setChangedReview] = useState<QaReview | null>(null)
  const [isHidden, setHidden] = useState(false)
  // The order matters. The result of an action is newer than the loaded review, so it wins, and
  // the initial review fills the box until loading is done or if it fails.
  const review = changedReview ?? load.data ?? initial
  const action = useActionRunner()
  const runReviewAction = (name: string, work: () => Promise<QaReview>) =>
    void action.run(name, async () => {
      // Reached only if the work succeeds, so after a failure the previous review stays and the
      // parent isn't notified.
      setChangedReview(await work())
      onChanged()
    })
  const askForNotesAndSaveVerdict = (decision: 'agree' | 'disagree') => {
    // Null from the prompt is saved as empty notes, and the verdict is recorded either way.
    const notes = promptUser('Optional human QA notes:', '') ?? ''
    runReviewAction(decision, () => recordHumanVerdict(review, decision, notes))
  }
  // With any other status, including one left by a failed run, the box offers "Run review" instead
  // of the verdict buttons. A run that returns a completed review swaps them.
  const isReviewed = review.review_status === 'completed'
  const { summary, likely_cause: cause } = review.review_json
  const badge = getReviewVerdictBadge(review)
  return (
    <section className="qv-qa-review qv-shape-container" aria-label="QA trajectory review">
      <h3>
        QA trajectory review <Badge tone={badge.tone}>{badge.label}</Badge>
      </h3>
      <p>
        {summary ||
          review.review_error ||
          'A bounded trajectory snapshot was captured when this report was submitted.'}
      </p>
      {cause.file_pointer && <p>Candidate: {cause.file_pointer}</p>}
      <HintText>{getReviewStatusText(review)}</HintText>
      <Toolbar>
        {isReviewed ? (
          <>
            <Button
              size="small"
              busy={action.isBusy('agree')}
              onClick={() => askForNotesAndSaveVerdict('agree')}
            >
              Agree
            </Button>
            <Button
              size="small"
              busy={action.isBusy('disagree')}
              onClick={() => askForNotesAndSaveVerdict('disagree')}
            >
              Disagree
            </Button>
          </>
        ) : (
          <Button
            size="small"
            busy={action.isBusy('run')}
            onClick={() => runReviewAction('run', () => runQaReview(review))}
          >
            Run review
          </Button>
        )}
        <CoderBriefButton review={review} action={action} runReviewAction={runReviewAction} />
        <Button
          size="small"
          onClick={() => {
            // The event makes a mounted inspector open and load this review. It is sent before
            // `onInspect`, which closes the panel with this box. Users who can't inspect keep the
            // panel and get an explanation instead.
            emitAppEvent('qv:qa-replay-review', { uuid: initial.uuid })
            if (canInspect) onInspect()
            else setHidden(true)
          }}
        >
          Open in QA Inspector
        </Button>
      </Toolbar>
      {isHidden && (
        <HintText role="status">
          Only a super admin signed in as a user can see the inspector.
        </HintText>
      )}
      <ActionError>{action.error}</ActionError>
      <HintText>
        The LLM triages; a human decides before the report is sent to development.
      </HintText>
    </section>
  )
}
