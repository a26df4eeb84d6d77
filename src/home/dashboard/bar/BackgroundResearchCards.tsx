/*
 * Shows a card for each job in the `background_research` section and lets the user cancel it. The
 * section in the dashboard's store is the single source of the list: polling and cancelling both
 * fetch the active jobs and write them there, and the cards render from it. A card asks for
 * confirmation first, then calls back with the choice of whether to summarize.
 */
import { useState } from 'react'
import { useActionRunner, usePoll } from '../../../kit/data/index.ts'
import { Button, ActionError } from '../../../kit/ui/index.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { list, object } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { useDashboard, useHome } from '../../useHome.ts'
import { readResearchJob, type ResearchJob } from '../records.ts'
import { useDashboardSection } from '../useDashboardSection.ts'
import { describeResearchJob } from './research.ts'

const request = createHttpClient({
  sendsXhrHeader: true,
  errorMessageSources: ['error'],
  fallbackMessage: 'Deep Research could not be cancelled.',
  unreachable: 'Deep Research could not be cancelled.',
  // A reply that carries an `error` value counts as failed, so that a cancellation refused in this
  // way is reported to the user.
  isSuccess: ({ error }) => !error,
})

/** Deep Research jobs that are running in any conversation. */
export function BackgroundResearchCards() {
  const { dashboard } = useHome()
  const jobs = useDashboardSection('background_research')
  const isOnScreen = useDashboard((state) => state.isOnScreen)
  const { run, isBusy, error, clearError } = useActionRunner()

  async function loadResearchJobsIntoDashboard(signal?: AbortSignal) {
    const { active } = await request('/api/web-research/background', {
      read: object({ active: list(readResearchJob) }),
      // A different URL for each request prevents cached responses.
      query: { _: Date.now() },
      signal,
    })
    dashboard.setSection('background_research', active)
  }
  // Polling runs only while there are jobs and the dashboard is on screen. Once a reload returns
  // an empty list it stops, and it resumes only after something else puts a job into the section.
  usePoll(loadResearchJobsIntoDashboard, { everyMs: 5000, enabled: jobs.length > 0 && isOnScreen })

  // The job's id is also the key of the action, so `isBusy` marks only the card being cancelled
  // and leaves the others usable.
  const cancelResearch = (id: string, summarize: boolean) =>
    run(id, async () => {
      // A 404 is accepted as success, because a job that no longer exists needs no cancelling.
      await request(path`/api/web-research/background/${id}/cancel`, {
        method: 'POST',
        treats404AsSuccess: true,
        json: { summarize },
      })
      // Reloads at once instead of waiting for the next poll. A failure here is ignored, since the
      // cancellation itself has succeeded and must not be reported as failed.
      await loadResearchJobsIntoDashboard().catch(() => {})
    })

  // An error keeps the component rendered even without jobs, so that its message can still be read
  // and dismissed.
  if (jobs.length === 0 && !error) return null
  return (
    <div className="qv-research-cards">
      {jobs.map((job) => (
        <ResearchCard
          key={job.operation_uuid}
          job={job}
          isCancelPending={isBusy(job.operation_uuid)}
          onCancel={(summarize) => cancelResearch(job.operation_uuid, summarize)}
        />
      ))}
      <ActionError onDismiss={clearError}>{error}</ActionError>
    </div>
  )
}

interface ResearchCardProps {
  job: ResearchJob
  isCancelPending: boolean
  /** Cancels the research job. Resolves to false if that has failed. */
  onCancel: (summarize: boolean) => Promise<boolean>
}

function ResearchCard({ job, isCancelPending, onCancel }: ResearchCardProps) {
  const { host } = useHome()
  const [isConfirming, setConfirming] = useState(false)
  const now = useDashboard((state) => state.now)
  // `isStopping` also covers a cancel request that is still being sent, so the question disappears
  // and the button is disabled before the server's job record changes.
  const { title, detail, cancelLabel, isStopping } = describeResearchJob(
    job,
    isCancelPending,
    new Date(now),
  )
  const { thread_id: thread } = job
  const cancelAndCloseConfirmation = async (shouldSummarize: boolean) => {
    // On failure `isConfirming` stays true. The question then returns as soon as the job no longer
    // counts as stopping, and the user can try again.
    if (await onCancel(shouldSummarize)) setConfirming(false)
  }
  return (
    <section className="qv-research-card qv-shape-container" aria-label={title}>
      <i aria-hidden="true" />
      <div>
        <b>{title}</b>
        <span>{detail}</span>
      </div>
      <div>
        <Button
          size="small"
          tone="quiet"
          disabled={!thread}
          onClick={() => thread && host.openConversation(thread)}
        >
          View Thread
        </Button>
        <Button
          size="small"
          tone="quiet"
          aria-expanded={isConfirming && !isStopping}
          disabled={isStopping}
          onClick={() => setConfirming(true)}
        >
          {cancelLabel}
        </Button>
      </div>
      {isConfirming && !isStopping && (
        <div className="qv-research-question">
          <p>
            Are you sure? Work already completed has used provider/model capacity and cannot be
            recovered.
          </p>
          <p>Would you like me to summarize the verified work so far?</p>
          <Button size="small" tone="quiet" onClick={() => setConfirming(false)}>
            Keep Researching
          </Button>
          <Button size="small" onClick={() => void cancelAndCloseConfirmation(false)}>
            Cancel Only
          </Button>
          <Button size="small" tone="primary" onClick={() => void cancelAndCloseConfirmation(true)}>
            Cancel & Summarize
          </Button>
        </div>
      )}
    </section>
  )
}
