import { saying } from '../../../lib/http.ts'
import {
  byName,
  flag,
  id,
  list,
  maybe,
  number,
  record,
  text,
  type Read,
} from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { request } from '../campaigns.ts'

const readRow = record({
  id,
  date_from: text,
  date_to: text,
  source: text,
  spend: maybe(number),
  clicks: maybe(number),
  conversions: maybe(number),
  cpl: maybe(number),
  impressions: maybe(number),
  ctr: maybe(number),
  reach: maybe(number),
  frequency: maybe(number),
  import_filename: text,
})
export type PerformanceRow = Read<typeof readRow>

export const readImport = record({
  message: text,
  /** Why nothing came in. */
  error: text,
  inserted: number,
  skipped_exact: number,
  rejected: number,
  overlap: number,
  inserted_spend: number,
  format_detected: text,
  anomalies_detected: number,
  overlap_rows: list(
    record({ row: number, date: text, existing_record_id: maybe(number), reason: text }),
  ),
  rejected_rows: list(record({ row: number, date: text, reason: text })),
})
export type ImportResult = Read<typeof readImport>

export const readEvidence = record({
  review_period: record({ from: text, to: text }),
  latest_reported_date: text,
  row_count: number,
  sources: byName(
    record({
      source: text,
      channel: text,
      date_from: text,
      date_to: text,
      spend: maybe(number),
      clicks: maybe(number),
      impressions: maybe(number),
      conversions: maybe(number),
      cost_per_reported_result: maybe(number),
      missing: byName(number),
    }),
  ),
  limitations: list(text),
})
export type Evidence = Read<typeof readEvidence>
export type Source = Evidence['sources'][string]

export const readReview = record({
  id,
  created_at: text,
  days: number,
  stale: flag,
  summary: text,
  attention: list(text),
  next_steps: list(record({ action: text, source_keys: list(text) })),
  clarifying_question: text,
})
export type GoalReview = Read<typeof readReview>

export const loadRows = (campaign: number, signal: AbortSignal): Promise<PerformanceRow[]> =>
  request(path`/${campaign}/performance`, {
    signal,
    read: record({ performance: list(readRow) }),
    ...saying('Campaign performance could not be loaded.'),
  }).then(({ performance }) => performance)

export const loadEvidence = (campaign: number, review_days: number, signal: AbortSignal) =>
  request(path`/${campaign}/performance`, {
    query: { review_days },
    signal,
    read: record({ review_evidence: maybe(readEvidence), goal_review: maybe(readReview) }),
    ...saying('The report review could not be loaded.'),
  })
