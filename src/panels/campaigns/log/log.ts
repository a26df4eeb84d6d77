import { getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { toObjectOrEmpty, id, list, optional, object, text, type Read } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import type { Tone } from '../../../kit/ui/index.ts'
import { campaignRequest } from '../campaigns.ts'
import { sendCreateRequest } from '../writeRequests.ts'

const readEntry = object({
  id,
  created_at: text,
  entry_type: text,
  content: text,
  metrics_snapshot: optional(toObjectOrEmpty),
})
export type LogEntry = Read<typeof readEntry>

export const ENTRY_TONES: Readonly<Record<string, Tone | undefined>> = {
  status_change: 'warning',
  performance_note: 'info',
  ai_recommendation: 'accent',
  manual_note: 'neutral',
  budget_update: 'success',
}

export const loadCampaignLog = (campaignId: number, signal: AbortSignal): Promise<LogEntry[]> =>
  campaignRequest(path`/${campaignId}/log`, {
    signal,
    read: object({ entries: list(readEntry) }),
    ...getDefaultErrorMessageOptions('Campaign activity could not be loaded.'),
  }).then(({ entries }) => entries)

export const addCampaignNote = (campaignId: number, content: string) =>
  sendCreateRequest(path`/${campaignId}/log`, {
    json: { content, entry_type: 'manual_note' },
    readConfirmation: object({ entry: readEntry }),
    unconfirmedMessage: 'The Campaign API did not return the saved note.',
    fallbackMessage: 'The campaign note could not be added. Your note has been kept.',
  }).then(({ entry }) => entry)

/**
 * Returns the figures that were saved with an entry of the campaign's log, as pairs of name and
 * value. Entries about a review of the goal return none, because the Performance section shows
 * them.
 */
export function getSavedMetrics({ metrics_snapshot: figures }: LogEntry): [string, string][] {
  if (!figures || figures['kind'] === 'campaign_goal_review_v1') return []
  return Object.entries(figures).map(([name, value]) => [
    name,
    typeof value === 'string' ? value : JSON.stringify(value),
  ])
}
