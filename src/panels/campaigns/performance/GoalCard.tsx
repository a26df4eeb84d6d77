/*
 * Lets the user write a campaign's goal and have the saved ad results judged against it. Saving
 * the goal replaces the open campaign with the server's answer, which changes the objective that
 * the evidence load is keyed on. A review needs a saved goal and at least one saved row. Its
 * answer is written into that same evidence load, so the window hint, the review and the numbers
 * all render from one state. Saving and reviewing block each other, because a review must judge
 * the goal that is stored, not one being edited.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import {
  runNamedWork,
  useAction,
  useRunningWork,
  useLoad,
  useVersionedForm,
} from '../../../kit/data/index.ts'
import {
  Button,
  Failures,
  Hint,
  Notice,
  Refusal,
  SelectField,
  TextAreaField,
} from '../../../kit/ui/index.ts'
import { plural } from '../../../lib/text.ts'
import { formatDay } from '../../../lib/time.ts'
import type { OpenCampaign } from '../openCampaign.ts'
import { reviewResults, saveGoal } from '../writes.ts'
import { loadEvidence, REVIEW_PERIODS, type PerformanceRow } from './performance.ts'
import { Numbers, Review } from './Review.tsx'

interface GoalCardProps {
  openCampaign: OpenCampaign
  /** Saved results. When they change, the basis of the review is reloaded. */
  rows: readonly PerformanceRow[] | undefined
}

/** The goal of the campaign, and how the saved results compare to it. */
export function GoalCard({ openCampaign, rows }: GoalCardProps) {
  const { campaign, change, onAsk } = openCampaign
  const { id, name, objective } = campaign
  // Kept as a number for the requests and for comparing with `review.days`. The select field works
  // with strings, so the value is converted on the way in and out.
  const [days, setDays] = useState(30)
  const [said, say] = useState<string | null>(null)
  const action = useAction()
  // `loadEvidence` doesn't receive the objective. It is in the key so that an answer for one goal
  // is kept apart from an answer for another.
  const evidence = useLoad(['campaign evidence', id, objective, days], (signal) =>
    loadEvidence(id, days, signal),
  )
  // The rows seen by the last run of the effect, compared by identity, so a new array with equal
  // contents counts as a change.
  const judged = useRef(rows)
  const lookAgain = useEffectEvent(() => {
    // Rows going from undefined to a first array cause no reload, since the evidence is loaded
    // independently of them. Going from one array to another does.
    if (judged.current && judged.current !== rows) void evidence.reload()
    judged.current = rows
  })
  // Depends on `rows` alone. The effect event still reads the current `evidence`, which would
  // otherwise have to be a dependency and rerun this too often.
  useEffect(() => lookAgain(), [rows])

  const { form } = useVersionedForm(
    objective ?? '',
    (goal) => ({ goal }),
    async ({ goal }, begun) => {
      say(null)
      const answer = await saveGoal(id, goal.trim(), begun)
      change(() => answer)
      say('Goal saved. Quorvin uses this same goal in chat.')
      // Returns the stored goal rather than the typed one, as the form's new starting point. A
      // goal typed with spaces around it is sent trimmed, and a null objective becomes an empty
      // text.
      return answer.objective ?? ''
    },
    { kept: openCampaign.kept.get(`goal ${id}`) },
  )
  // The same name starts the work and finds it among the running work. It contains the campaign's
  // id, so a review of another campaign doesn't lock this card.
  const order = `review ${id}`
  // The review may have been requested before the user left this view.
  const isReviewing = useRunningWork().includes(order)
  const busy = form.saving || isReviewing
  const known = evidence.data?.review_evidence ?? null
  const review = evidence.data?.goal_review ?? null
  // Zero rows, or a goal of only spaces, leaves the button disabled. Unsaved edits do too, because
  // the request sends the saved `objective`.
  const canReview =
    !form.dirty && !evidence.loading && Boolean(objective?.trim()) && Boolean(known?.row_count)

  const ask = () => {
    say(null)
    void action.run('review', name, async () => {
      const answer = await runNamedWork(order, () => reviewResults(id, days, objective, known))
      // If the review fails, this is not reached, so the earlier evidence and review stay on
      // screen and the error appears under the buttons.
      evidence.change(() => ({ review_evidence: answer.evidence, goal_review: answer.review }))
      say(
        answer.reused
          ? 'This review already matches the saved goal and reports.'
          : 'Review saved in the campaign Log. No ads were changed.',
      )
    })
  }

  return (
    <section className="qv-campaigns-box qv-shape-container" aria-label="Campaign goal and review">
      <h3>What does success look like?</h3>
      <Hint>
        Tell me the result you want, by when, and what a reported conversion means. I’ll use that
        goal to judge the results.
      </Hint>
      <form className="qv-campaigns-goal-form" onSubmit={form.submit}>
        <TextAreaField
          label="Your goal"
          rows={3}
          maxLength={255}
          disabled={isReviewing}
          placeholder="Get 20 roofing-estimate requests in October, at no more than $40 each. A conversion is a submitted estimate form, not a sale."
          {...form.field('goal')}
        />
        <div className="qv-campaigns-line">
          <Button
            type="submit"
            busy={form.saving}
            disabled={isReviewing || !(form.dirty || form.saving) || !form.values.goal.trim()}
          >
            Save goal
          </Button>
          <Hint as="span">
            {form.dirty ? 'Save your changes before reviewing.' : 'Shared with Quorvin chat.'}
          </Hint>
        </div>
        <Refusal>{form.error}</Refusal>
      </form>
      <div className="qv-campaigns-line">
        <SelectField
          label="Review period"
          field="reviewPeriod"
          value={String(days)}
          onChange={(next) => setDays(Number(next))}
          disabled={busy}
          options={REVIEW_PERIODS}
        />
        <Button
          tone="primary"
          busy={isReviewing}
          disabled={form.saving || !canReview}
          onClick={ask}
        >
          {busy ? 'Working…' : 'Review my results'}
        </Button>
        <Button
          tone="quiet"
          disabled={busy || form.dirty}
          onClick={() =>
            onAsk(
              `Review the saved performance for campaign #${id}, "${name}", for the last ${days} days against its saved objective. Use campaign.performance, explain the evidence and missing data, and recommend the next steps. Do not change any ads.`,
            )
          }
        >
          Discuss in chat
        </Button>
      </div>
      <Refusal>{action.errorOf('review')}</Refusal>
      {said && !form.dirty && <Notice tone="success">{said}</Notice>}
      <Failures load={evidence} />
      {evidence.loading && <Hint>Loading saved results…</Hint>}
      {known && (
        <Hint>
          Review window: {formatDay(known.review_period.from)} to{' '}
          {formatDay(known.review_period.to)}. Latest reported date:{' '}
          {known.latest_reported_date ? formatDay(known.latest_reported_date) : 'none yet'}.{' '}
          {plural(known.row_count, 'saved row')}. Imported data, not a live account check.
        </Hint>
      )}
      {evidence.data && !known?.row_count && (
        <Hint>
          Choose a guide below to bring in your report, or select a period containing your saved
          results.
        </Hint>
      )}
      {review && (
        <Review
          review={review}
          sources={known?.sources ?? {}}
          isOld={review.stale || form.dirty || review.days !== days}
        />
      )}
      {known && <Numbers evidence={known} />}
    </section>
  )
}
