import type { ReactNode } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import { CampaignAssets, type ComposerSettings } from './assets/CampaignAssets.tsx'
import { CampaignAlerts } from './brief/CampaignAlerts.tsx'
import { CampaignBrief } from './brief/CampaignBrief.tsx'
import { loadCampaignAlerts } from './brief/brief.ts'
import { getTotalSpend, type Channel } from './campaigns.ts'
import { useReloadOnPanelRefresh, type OpenCampaign } from './openCampaign.ts'
import type { Section } from './guides/guides.ts'
import { CampaignViewGuide } from './guides/CampaignViewGuide.tsx'
import { TrackingLinks } from './links/TrackingLinks.tsx'
import { CampaignLog } from './log/CampaignLog.tsx'
import { CampaignPerformance } from './performance/CampaignPerformance.tsx'
import type { AdReportImports } from './performance/useAdReportImports.ts'

export const SECTIONS: { value: Section; label: string }[] = [
  { value: 'brief', label: 'Brief' },
  { value: 'assets', label: 'Assets' },
  { value: 'performance', label: 'Performance' },
  { value: 'log', label: 'Log' },
  { value: 'utm', label: 'Tracking links (UTM)' },
]

interface CampaignSectionProps {
  section: Section
  campaignState: OpenCampaign
  onEditChannel: (channel: Channel | null) => void
  onArchived: () => void
  adReportImports: AdReportImports
  /** Number of active alerts in all campaigns. */
  activeAlerts: number
  /**
   * Called when the campaign's ad results have changed or an alert was dismissed, so that the list
   * of campaigns can be reloaded.
   */
  onResultsChanged: () => void
  composerSettings: ComposerSettings
  onComposerSettingsChange: (part: Partial<ComposerSettings>) => void
}

/** Shows one section of the open campaign, such as its brief, below the campaign's alerts. */
export function CampaignSection(props: CampaignSectionProps) {
  const { section, campaignState } = props
  const { campaign, onAsk } = campaignState
  const alerts = useLoad(
    ['campaign alerts', campaign.id],
    (signal) => loadCampaignAlerts(campaign.id, signal),
    { reloadOn: ['campaigns'], cacheForAnHour: true },
  )
  useReloadOnPanelRefresh(campaignState, alerts)
  const sections: Record<Section, () => ReactNode> = {
    brief: () => (
      <CampaignBrief
        campaignState={campaignState}
        onEditChannel={props.onEditChannel}
        onArchived={props.onArchived}
      />
    ),
    assets: () => (
      <CampaignAssets
        campaignState={campaignState}
        settings={props.composerSettings}
        onChange={props.onComposerSettingsChange}
      />
    ),
    performance: () => (
      <CampaignPerformance
        campaignState={campaignState}
        adReportImports={props.adReportImports}
        onResultsChanged={() => {
          void alerts.reload()
          props.onResultsChanged()
        }}
      />
    ),
    log: () => <CampaignLog campaignState={campaignState} />,
    utm: () => <TrackingLinks campaignState={campaignState} />,
  }
  return (
    <>
      <CampaignAlerts
        campaign={campaign.id}
        alerts={alerts}
        // Alerts are based on results, so a campaign without any spend has none.
        expectedCount={getTotalSpend(campaign) > 0 ? props.activeAlerts : 0}
        toast={campaignState.toast}
        onDismissed={props.onResultsChanged}
        isCollapsible={section !== 'brief'}
      />
      <CampaignViewGuide
        key={section}
        view={section}
        onAsk={(question) => onAsk(`For campaign #${campaign.id}, "${campaign.name}": ${question}`)}
      />
      {sections[section]()}
    </>
  )
}
