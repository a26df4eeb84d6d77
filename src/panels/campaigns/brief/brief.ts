/*
 * Fetches the alerts and budget pacing of one campaign and turns them into the badge, sentence and
 * budget row of its brief. The requests pass each answer through a reader, so the functions
 * further down work on typed records and never touch the raw response. Those functions are pure:
 * the badge depends on the pacing status alone, while the description prefers the percentage and
 * falls back on the status. The budget row needs no request here, as it is calculated from a
 * campaign that is already loaded.
 */
import type { Tone } from '../../../kit/ui/index.ts'
import { getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { formatMoney, sumMoney } from '../../../lib/money.ts'
import {
  dateWithoutTime,
  id,
  list,
  optional,
  number,
  object,
  text,
  type Read,
} from '../../../lib/read.ts'
import { formatDate } from '../../../lib/time.ts'
import { path } from '../../../lib/urls.ts'
import { campaignRequest, type Campaign } from '../campaigns.ts'
import { readSuccess, sendUpdateRequest } from '../writeRequests.ts'

const readAlert = object({ id, severity: text, message: text })
export type Alert = Read<typeof readAlert>

export const readPacing = object({
  pacing_status: text,
  total_budget: optional(number),
  spend_to_date: optional(number),
  expected_spend_to_date: optional(number),
  days_remaining: optional(number),
  pacing_pct: optional(number),
  start_date: dateWithoutTime,
  as_of_date: dateWithoutTime,
})
export type Pacing = Read<typeof readPacing>

/**
 * Placeholder data for the card that compares a campaign's spending with its budget. Used while the
 * card loads. The text is invisible, but gives the card its usual height.
 */
export const UNKNOWN_PACING: Pacing = {
  ...readPacing({}),
  pacing_pct: 0,
  as_of_date: '2000-01-01',
}

export const loadCampaignAlerts = (campaignId: number, signal: AbortSignal): Promise<Alert[]> =>
  campaignRequest(path`/${campaignId}/anomalies`, {
    signal,
    read: object({ anomalies: list(readAlert) }),
    ...getDefaultErrorMessageOptions('Campaign alerts could not be loaded.'),
  }).then(({ anomalies }) => anomalies)

/**
 * A 404 counts as success, so dismissing an alert that is already gone doesn't end in an error
 * message.
 */
export const dismissAlert = (campaignId: number, alertId: number) =>
  sendUpdateRequest(path`/${campaignId}/anomalies/${alertId}/dismiss`, {
    json: {},
    treats404AsSuccess: true,
    readConfirmation: readSuccess,
    unconfirmedMessage: 'The Campaign API did not verify that the alert was dismissed.',
    fallbackMessage: 'The campaign alert could not be dismissed.',
  })

export const loadBudgetPacing = (campaignId: number, signal: AbortSignal): Promise<Pacing> =>
  campaignRequest(path`/${campaignId}/pacing`, {
    signal,
    read: readPacing,
    ...getDefaultErrorMessageOptions('Campaign pacing could not be loaded.'),
  })

type PacingBadge = readonly [label: string, tone: Tone]

/**
 * A Map has no inherited text keys. With a plain object, a status such as `constructor` would find
 * a built-in function instead of falling back to the badge for unknown statuses.
 */
const PACING_BADGES = new Map<string, PacingBadge>([
  ['on_track', ['ON TRACK', 'success']],
  ['over', ['OVER PACE', 'error']],
  ['under', ['UNDER PACE', 'warning']],
  ['close', ['CLOSE', 'neutral']],
  ['not_started', ['NOT STARTED', 'neutral']],
  ['invalid_date_range', ['INVALID DATES', 'neutral']],
  ['insufficient_data', ['INSUFFICIENT DATA', 'neutral']],
])

export const getBudgetPacingBadge = ({ pacing_status }: Pacing): PacingBadge =>
  PACING_BADGES.get(pacing_status) ?? ['PACING UNAVAILABLE', 'neutral']

/**
 * Returns how much a campaign's spending differs from the expected amount, or why this can't be
 * calculated.
 */
export function getPacingDescription({ pacing_status, pacing_pct, start_date }: Pacing): string {
  // Compares with null because 0 is a valid result: 0 becomes "+0.0% vs expected" and -3.04
  // becomes "-3.0% vs expected". A known percentage wins over the status, so the reasons below
  // only appear without one.
  if (pacing_pct !== null)
    return `${pacing_pct >= 0 ? '+' : ''}${pacing_pct.toFixed(1)}% vs expected`
  switch (pacing_status) {
    case 'not_started':
      return `Pacing begins on ${start_date ? formatDate(start_date) : 'the campaign start date'}.`
    case 'invalid_date_range':
      return 'The campaign end date is before its start date.'
    // Also covers statuses that aren't in the list of badges.
    default:
      return 'Add a positive budget and valid start/end dates to calculate pacing.'
  }
}

/**
 * Returns the label and amount of the campaign's own budget or, if it has none, of the sum of its
 * channels' budgets. The amount is null if both are 0.
 */
export function getBudgetRow({
  budget,
  platforms,
}: Pick<Campaign, 'budget' | 'platforms'>): readonly [name: string, value: string | null] {
  const ownBudget = budget ?? 0
  const channelBudgets = sumMoney(platforms.map((channel) => channel.budget))
  // A budget of 0 counts as none, so `||` moves on to the sum of the channels.
  const displayedBudget = ownBudget || channelBudgets
  if (displayedBudget <= 0) return ['Total Budget', null]
  // Differences of up to 1 are tolerated. A budget of 1000 with channels of 600 and 399.5 differs
  // by 0.5 and isn't marked, but with 600 and 398 it differs by 2 and is.
  const isMismatch = ownBudget > 0 && channelBudgets > 0 && Math.abs(ownBudget - channelBudgets) > 1
  return [isMismatch ? 'Budget (mismatch)' : 'Total Budget', formatMoney(displayedBudget)]
}
