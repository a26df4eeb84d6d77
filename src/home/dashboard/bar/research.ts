import type { ResearchJob } from '../records.ts'
import { timeFromNow } from '../labels.ts'

/**
 * Returns the texts for a running research job. `isAsked` is true while the request to cancel it is
 * pending.
 */
export function describeResearch(job: ResearchJob, isAsked: boolean, now: Date) {
  const isStopping = job.cancel_requested || job.status === 'cancelling' || isAsked
  const isSummarizing =
    isStopping && job.cancel_summary_requested && job.cancellation_phase === 'preparing_summary'
  const updated = timeFromNow(job.last_activity_at, now)
  return {
    isStopping,
    title: isSummarizing
      ? 'Deep Research stopped · Preparing partial summary'
      : isStopping
        ? 'Deep Research stop requested · Finishing current step'
        : `Deep Research running · ${estimateOf(job)}`,
    detail: (job.thread_title || 'Deep Research request') + (updated && ` · Updated ${updated}`),
    cancel: isSummarizing ? 'Summarizing…' : isStopping ? 'Stop requested' : 'Cancel',
  }
}

function estimateOf({ eta, stage }: ResearchJob): string {
  const { minimum_minutes: least, maximum_minutes: most } = eta
  if (least > 0 && most >= least)
    return `Current pass: ${least === most ? `about ${least}` : `${least}–${most}`} min`
  return stage === 'answer_composition' ? 'Finishing the answer' : 'Estimating current pass'
}
