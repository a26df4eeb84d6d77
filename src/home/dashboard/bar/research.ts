/*
 * Turns a research job into the texts of its card. It first decides whether the job is running,
 * stopping or preparing a summary, then picks the title and button label to match.
 */
import type { ResearchJob } from '../records.ts'
import { formatRelativeTime } from '../labels.ts'

/** Returns the title, details and button label for a running research job. */
export function describeResearchJob(job: ResearchJob, isCancelPending: boolean, now: Date) {
  // A pending request counts as stopping too, so the texts change before the server confirms.
  const isStopping = job.cancel_requested || job.status === 'cancelling' || isCancelPending
  // Summarizing is a special case of stopping, so the conditional texts below must test it first.
  const isSummarizing =
    isStopping && job.cancel_summary_requested && job.cancellation_phase === 'preparing_summary'
  const lastActivity = formatRelativeTime(job.last_activity_at, now)
  return {
    isStopping,
    title: isSummarizing
      ? 'Deep Research stopped · Preparing partial summary'
      : isStopping
        ? 'Deep Research stop requested · Finishing current step'
        : `Deep Research running · ${formatRemainingTime(job)}`,
    detail:
      (job.thread_title || 'Deep Research request') +
      (lastActivity && ` · Updated ${lastActivity}`),
    cancelLabel: isSummarizing ? 'Summarizing…' : isStopping ? 'Stop requested' : 'Cancel',
  }
}

function formatRemainingTime({ eta, stage }: ResearchJob): string {
  const { minimum_minutes: minMinutes, maximum_minutes: maxMinutes } = eta
  // Equal limits give one number: 5 and 5 become "about 5 min", while 5 and 10 become "5–10 min".
  // A minimum of 0, or a maximum below the minimum, falls through to a text based on the stage.
  if (minMinutes > 0 && maxMinutes >= minMinutes)
    return `Current pass: ${minMinutes === maxMinutes ? `about ${minMinutes}` : `${minMinutes}–${maxMinutes}`} min`
  return stage === 'answer_composition' ? 'Finishing the answer' : 'Estimating current pass'
}
