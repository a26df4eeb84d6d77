import { flag, id, isObjectWithFields, object, toObjectOrEmpty } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { sendCreateRequest } from '../writeRequests.ts'
import {
  readEvidence,
  readImportResult,
  readGoalReview,
  type ReviewEvidence,
  type ImportResult,
} from './performance.ts'

export function importAdReport(campaignId: number, file: File): Promise<ImportResult> {
  const form = new FormData()
  form.set('file', file)
  return sendCreateRequest(path`/${campaignId}/performance/import`, {
    form,
    readConfirmation: (answer) =>
      toObjectOrEmpty(answer)['success'] === true ? readImportResult(answer) : undefined,
    unconfirmedMessage: 'The Campaign API did not verify the import result.',
    fallbackMessage: 'The performance import failed.',
  })
}

/**
 * Asks the assistant to review the results of a campaign's ads. The review depends on `goal` and
 * `currentEvidence`. If one of them has changed, this is a new request, not a retry.
 */
export const requestCampaignResultsReview = (
  campaignId: number,
  days: number,
  goal: string | null,
  currentEvidence: ReviewEvidence | null,
) =>
  sendCreateRequest(path`/${campaignId}/performance/review`, {
    json: { days },
    identity: [days, goal, currentEvidence?.sources],
    readConfirmation: object({
      review: readGoalReview,
      evidence: (value) => (isObjectWithFields(value) ? readEvidence(value) : undefined),
      reused: flag,
    }),
    unconfirmedMessage: 'The completed review could not be verified. Refresh the campaign Log.',
    fallbackMessage: 'Quorvin could not finish this review.',
  })

/**
 * Results of ads that the user copies from an ad provider's report. Null stands for a missing
 * figure.
 */
export interface ReportedTotals {
  platform_id: string
  date_from: string
  date_to: string
  spend: number | null
  impressions: number | null
  clicks: number | null
  conversions: number | null
  notes: string
}

const toTextOrNullFields = (totals: ReportedTotals) =>
  Object.fromEntries(
    Object.entries(totals).map(([name, value]) => [
      name,
      value === null || value === '' ? null : String(value),
    ]),
  )

export const saveReportedTotals = (campaignId: number, totals: ReportedTotals) =>
  sendCreateRequest(path`/${campaignId}/performance`, {
    json: {
      ...toTextOrNullFields(totals),
      source: 'manual',
      report_totals: true,
    },
    readConfirmation: object({ record: object({ id }) }),
    unconfirmedMessage: 'The saved row could not be verified. Refresh before trying again.',
    fallbackMessage: 'The reported totals could not be saved.',
  })
