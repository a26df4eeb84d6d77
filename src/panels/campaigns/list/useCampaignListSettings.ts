import { useState } from 'react'
import type { StatusFilter } from '../campaigns.ts'

export type CampaignListSettings = ReturnType<typeof useCampaignListSettings>

/**
 * Filters and grouping of the campaign list. The panel stores them, so that they stay the same while
 * another view is open.
 */
export function useCampaignListSettings() {
  const [status, setStatus] = useState<StatusFilter>('all')
  const [isGrouped, setGrouped] = useState(true)
  const [collapsedClients] = useState(() => new Set<string>())
  const [summaryClientId, setSummaryClientId] = useState<number | null>(null)
  return {
    status,
    setStatus,
    /** Whether the campaigns are grouped by client. */
    isGrouped,
    setGrouped,
    /**
     * Names of the clients whose campaigns are collapsed. The list changes this Set directly, because
     * nothing has to re-render: the Set only determines which sections are collapsed initially.
     */
    collapsedClients,
    /** ID of the client whose weekly summary is displayed, or null for all clients. */
    summaryClientId,
    setSummaryClientId,
  }
}
