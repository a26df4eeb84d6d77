import { getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import {
  dictionary,
  dateWithoutTime,
  flag,
  id,
  list,
  optional,
  number,
  object,
  text,
  type Read,
} from '../../../lib/read.ts'
import { formatMoney } from '../../../lib/money.ts'
import { formatCount } from '../../../lib/text.ts'
import { path } from '../../../lib/urls.ts'
import { campaignRequest } from '../campaigns.ts'

export const readPerformanceRow = object({
  id,
  date_from: dateWithoutTime,
  date_to: dateWithoutTime,
  source: text,
  spend: optional(number),
  clicks: optional(number),
  conversions: optional(number),
  cpl: optional(number),
  impressions: optional(number),
  ctr: optional(number),
  reach: optional(number),
  frequency: optional(number),
  import_filename: text,
})
export type PerformanceRow = Read<typeof readPerformanceRow>

export const readImportResult = object({
  message: text,
  /** Why no rows of the report were imported. Empty if the import succeeded. */
  error: text,
  inserted: number,
  skipped_exact: number,
  rejected: number,
  overlap: number,
  inserted_spend: number,
  format_detected: text,
  anomalies_detected: number,
  overlap_rows: list(
    object({ row: number, date: text, existing_record_id: optional(number), reason: text }),
  ),
  rejected_rows: list(object({ row: number, date: text, reason: text })),
})
export interface ImportResult extends Read<typeof readImportResult> {
  /** Whether the response was lost, so that it's unknown what was imported. */
  isUnknown?: boolean
}

export const readEvidence = object({
  review_period: object({ from: dateWithoutTime, to: dateWithoutTime }),
  latest_reported_date: dateWithoutTime,
  row_count: number,
  sources: dictionary(
    object({
      source: text,
      channel: text,
      date_from: dateWithoutTime,
      date_to: dateWithoutTime,
      spend: optional(number),
      clicks: optional(number),
      impressions: optional(number),
      conversions: optional(number),
      cost_per_reported_result: optional(number),
      missing: dictionary(number),
    }),
  ),
  limitations: list(text),
})
export type ReviewEvidence = Read<typeof readEvidence>
export type ReviewSource = ReviewEvidence['sources'][string]

export const readGoalReview = object({
  id,
  created_at: text,
  days: number,
  stale: flag,
  summary: text,
  attention: list(text),
  next_steps: list(object({ action: text, source_keys: list(text) })),
  clarifying_question: text,
})
export type GoalReview = Read<typeof readGoalReview>

export const loadPerformanceRows = (
  campaignId: number,
  signal: AbortSignal,
): Promise<PerformanceRow[]> =>
  campaignRequest(path`/${campaignId}/performance`, {
    signal,
    read: object({ performance: list(readPerformanceRow) }),
    ...getDefaultErrorMessageOptions('Campaign performance could not be loaded.'),
  }).then(({ performance }) => performance)

export const loadGoalReviewAndEvidence = (
  campaignId: number,
  review_days: number,
  signal: AbortSignal,
) =>
  campaignRequest(path`/${campaignId}/performance`, {
    query: { review_days },
    signal,
    read: object({
      review_evidence: optional(readEvidence),
      goal_review: optional(readGoalReview),
    }),
    ...getDefaultErrorMessageOptions('The report review could not be loaded.'),
  })

export const REVIEW_PERIODS = [7, 14, 30, 90, 365].map((days) => ({
  value: String(days),
  label: `Last ${days} days`,
}))

/** Labels of the rows in the table of saved results. */
const IMPORT_SOURCE_LABELS: Readonly<Record<string, string | undefined>> = {
  csv_google: 'Google Ads CSV',
  csv_meta: 'Meta CSV',
  csv_linkedin: 'LinkedIn CSV',
  manual: 'Manual Entry',
  api: 'API Sync',
}

/** Labels of the reports on which the assistant has based its review. */
const REVIEW_SOURCE_LABELS: Readonly<Record<string, string | undefined>> = {
  csv_google: 'Google Ads',
  csv_meta: 'Facebook / Instagram',
  csv_linkedin: 'LinkedIn Ads',
  manual: 'Reported totals',
  api: 'Saved provider data',
}

const getLabelOrKey = (labels: Readonly<Record<string, string | undefined>>, key: string): string =>
  (Object.hasOwn(labels, key) && labels[key]) || key

export const getRowSourceLabel = ({ source }: PerformanceRow): string =>
  getLabelOrKey(IMPORT_SOURCE_LABELS, source)

const NO_CHANNEL = 'Not assigned to a channel'

export function getReviewSourceLabel({ source, channel }: ReviewSource): string {
  const label = getLabelOrKey(REVIEW_SOURCE_LABELS, source)
  return channel && channel !== NO_CHANNEL ? `${label} · ${channel}` : label
}

/**
 * Returns the names of the reports on which a recommendation is based. Reports that no longer exist
 * are called "Earlier saved report".
 */
export const formatReviewSourceNames = (
  sourceKeys: readonly string[],
  { sources }: Pick<ReviewEvidence, 'sources'>,
): string =>
  sourceKeys
    .map((key) =>
      Object.hasOwn(sources, key) && sources[key]
        ? getReviewSourceLabel(sources[key])
        : 'Earlier saved report',
    )
    .join(', ')

/** Formats a ratio as a percentage: 0.0123 becomes "1.23%". */
export const formatRatio = (ratio: number): string => `${(ratio * 100).toFixed(2)}%`

/**
 * Formats a figure from an ad report. Amounts have no currency symbol, because the reports can be
 * in any currency.
 */
export const formatReportFigure = (figure: number | null): string =>
  figure === null ? 'Not provided' : formatCount(Math.round(figure * 100) / 100)

/**
 * Returns the total spend, clicks and conversions of all rows. A total is null, not 0, if no row
 * contains the figure.
 */
export function getPerformanceTotals(rows: readonly PerformanceRow[]) {
  const sumReportedValues = (name: 'spend' | 'clicks' | 'conversions') => {
    const reportedValues = rows.flatMap((row) => row[name] ?? [])
    return reportedValues.length > 0 ? reportedValues.reduce((sum, figure) => sum + figure) : null
  }
  const spend = sumReportedValues('spend')
  const conversions = sumReportedValues('conversions')
  return {
    spend,
    clicks: sumReportedValues('clicks'),
    conversions,
    cpl: spend !== null && conversions ? spend / conversions : null,
  }
}

/** Returns a summary of a report's import in one line. */
export function getImportSummary(result: ImportResult): string {
  const { inserted, skipped_exact, rejected, overlap, inserted_spend } = result
  const { format_detected: format, anomalies_detected: alerts } = result
  return [
    `Inserted ${inserted}`,
    `exact rows skipped ${skipped_exact}`,
    `rejected ${rejected}`,
    `overlaps ${overlap}`,
    `committed spend ${formatMoney(inserted_spend)}`,
    ...(format ? [`${format} format`] : []),
    ...(alerts ? [`${alerts} new alert(s)`] : []),
  ].join(' · ')
}
