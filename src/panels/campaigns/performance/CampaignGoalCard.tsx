import { useEffect, useEffectEvent, useRef, useState } from 'react'
import {
  runAndTrackWork,
  useActionRunner,
  useRunningWorkNames,
  useLoad,
  useVersionedForm,
} from '../../../kit/data/index.ts'
import {
  Button,
  ErrorNotices,
  HintText,
  Notice,
  ActionError,
  SelectField,
  TextAreaField,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { formatDate } from '../../../lib/time.ts'
import { saveCampaignGoal } from '../campaignWrites.ts'
import type { Campaign } from '../campaigns.ts'
import type { SectionContext } from '../sectionContext.ts'
import { loadGoalReviewAndEvidence, REVIEW_PERIODS, type PerformanceRow } from './performance.ts'
import { requestCampaignResultsReview } from './performanceWrites.ts'
import { EvidenceDetails, Review } from './Review.tsx'

interface GoalCardProps {
  sectionContext: SectionContext
  /**
   * The saved results of the campaign's ads. When they change, the data for the assistant's review
   * is reloaded.
   */
  performanceRows: readonly PerformanceRow[] | undefined
}

/** Shows the goal of a campaign, and how the saved results of its ads compare to it. */
export function CampaignGoalCard({ sectionContext, performanceRows }: GoalCardProps) {
  const { campaign, onAsk } = sectionContext
  const { id, name, objective } = campaign
  const [days, setDays] = useState(30)
  const [successMessage, setSuccessMessage] = useState<string | null>(null)
  const action = useActionRunner()
  const reviewLoad = useGoalReview(campaign, days, performanceRows)
  const review = reviewLoad.data?.goal_review ?? null
  const evidence = reviewLoad.data?.review_evidence ?? null

  const form = useGoalForm(sectionContext, setSuccessMessage)

  // The assistant's review may still be running when the user returns to this section, so its state
  // is kept outside of this component, under this name.
  const workName = `review ${id}`
  const isReviewing = useRunningWorkNames().includes(workName)
  const isSavingOrReviewing = form.saving || isReviewing
  const canReview =
    !form.dirty &&
    !form.saving &&
    !reviewLoad.loading &&
    Boolean(objective?.trim()) &&
    Boolean(evidence?.row_count)

  const requestGoalReview = () => {
    setSuccessMessage(null)
    void action.run('review', name, async () => {
      const answer = await runAndTrackWork(workName, () =>
        requestCampaignResultsReview(id, days, objective, evidence),
      )
      reviewLoad.setData(() => ({ review_evidence: answer.evidence, goal_review: answer.review }))
      setSuccessMessage(
        answer.reused
          ? 'This review already matches the saved goal and reports.'
          : 'Review saved in the campaign Log. No ads were changed.',
      )
    })
  }

  return (
    <section className="qv-campaigns-box qv-shape-container" aria-label="Campaign goal and review">
      <h3>What does success look like?</h3>
      <HintText>
        Tell me the result you want, by when, and what a reported conversion means. I’ll use that
        goal to judge the results.
      </HintText>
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
          <HintText as="span">
            {form.dirty ? 'Save your changes before reviewing.' : 'Shared with Quorvin chat.'}
          </HintText>
        </div>
        <ActionError>{form.error}</ActionError>
      </form>
      <div className="qv-campaigns-line">
        <SelectField
          label="Review period"
          assistantFieldName="reviewPeriod"
          value={String(days)}
          onChange={(next) => setDays(Number(next))}
          disabled={isSavingOrReviewing}
          options={REVIEW_PERIODS}
        />
        <Button tone="primary" busy={isReviewing} disabled={!canReview} onClick={requestGoalReview}>
          {isSavingOrReviewing ? 'Working…' : 'Review my results'}
        </Button>
        <Button
          tone="quiet"
          disabled={isSavingOrReviewing || form.dirty}
          onClick={() =>
            onAsk(
              `Review the saved performance for campaign #${id}, "${name}", for the last ${days} days against its saved objective. Use campaign.performance, explain the evidence and missing data, and recommend the next steps. Do not change any ads.`,
            )
          }
        >
          Discuss in chat
        </Button>
      </div>
      <ActionError>{action.getError('review')}</ActionError>
      {successMessage && !form.dirty && <Notice tone="success">{successMessage}</Notice>}
      <ErrorNotices loadState={reviewLoad} />
      {reviewLoad.loading && <HintText>Loading saved results…</HintText>}
      {evidence && (
        <HintText>
          Review window: {formatDate(evidence.review_period.from)} to{' '}
          {formatDate(evidence.review_period.to)}. Latest reported date:{' '}
          {evidence.latest_reported_date ? formatDate(evidence.latest_reported_date) : 'none yet'}.{' '}
          {formatCountWithNoun(evidence.row_count, 'saved row')}. Imported data, not a live account
          check.
        </HintText>
      )}
      {reviewLoad.data && !evidence?.row_count && (
        <HintText>
          Choose a guide below to bring in your report, or select a period containing your saved
          results.
        </HintText>
      )}
      {review && (
        <Review
          review={review}
          sources={evidence?.sources ?? {}}
          isOutdated={review.stale || form.dirty || review.days !== days}
        />
      )}
      {evidence && <EvidenceDetails evidence={evidence} />}
    </section>
  )
}

/** The form for the goal. The service rejects a save if a colleague has changed the goal since. */
function useGoalForm(
  { campaign, changeCampaign, keptForms }: SectionContext,
  setSuccessMessage: (message: string | null) => void,
) {
  const { id, objective } = campaign
  const { form } = useVersionedForm(
    objective ?? '',
    (savedGoal) => ({ goal: savedGoal }),
    async ({ goal }, originalGoal) => {
      setSuccessMessage(null)
      const savedCampaign = await saveCampaignGoal(id, goal.trim(), originalGoal)
      changeCampaign(() => savedCampaign)
      setSuccessMessage('Goal saved. Quorvin uses this same goal in chat.')
      return savedCampaign.objective ?? ''
    },
    { keptForm: keptForms.getOrCreate(`goal ${id}`) },
  )
  return form
}

/**
 * Loads the latest review of a campaign's goal, and the evidence for it: a summary of the saved
 * results that a new review would use.
 */
function useGoalReview(
  { id, objective }: Campaign,
  days: number,
  performanceRows: readonly PerformanceRow[] | undefined,
) {
  const reviewLoad = useLoad(['campaign evidence', id, objective, days], (signal) =>
    loadGoalReviewAndEvidence(id, days, signal),
  )
  // Reload the evidence when the saved results have changed, but not when they load for the first
  // time, because the evidence is loaded at the same time.
  const previousRows = useRef(performanceRows)
  const reloadIfRowsChanged = useEffectEvent(() => {
    if (previousRows.current && previousRows.current !== performanceRows) void reviewLoad.reload()
    previousRows.current = performanceRows
  })
  useEffect(() => reloadIfRowsChanged(), [performanceRows])
  return reviewLoad
}
