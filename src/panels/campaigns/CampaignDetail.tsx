import type { ReactNode } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import { CampaignAssets } from './assets/CampaignAssets.tsx'
import { CampaignAlerts } from './brief/CampaignAlerts.tsx'
import { CampaignBrief } from './brief/CampaignBrief.tsx'
import { loadCampaignAlerts } from './brief/brief.ts'
import { getTotalSpend, type Campaign, type Channel, type WeeklySummary } from './campaigns.ts'
import { useReloadOnPanelRefresh, type SectionContext } from './sectionContext.ts'
import type { Section } from './guides/guides.ts'
import { CampaignViewGuide } from './guides/CampaignViewGuide.tsx'
import { imageDrafts } from './imageDrafts.ts'
import { TrackingLinks } from './links/TrackingLinks.tsx'
import { CampaignLog } from './log/CampaignLog.tsx'
import { CampaignPerformance } from './performance/CampaignPerformance.tsx'
import type { CampaignData } from './useCampaignData.ts'
import type { CampaignDetailState } from './useCampaignDetailState.ts'

export const SECTIONS: { value: Section; label: string }[] = [
  { value: 'brief', label: 'Brief' },
  { value: 'assets', label: 'Assets' },
  { value: 'performance', label: 'Performance' },
  { value: 'log', label: 'Log' },
  { value: 'utm', label: 'Tracking links (UTM)' },
]

interface CampaignDetailProps {
  campaign: Campaign
  campaignData: CampaignData
  detailState: CampaignDetailState
  toast: (text: string) => void
  onAsk: (question: string) => void
  onEditChannel: (channel: Channel | null) => void
  onArchived: () => void
}

/** Shows one section of the open campaign, such as its brief, below the campaign's alerts. */
export function CampaignDetail(props: CampaignDetailProps) {
  const { campaign, campaignData, detailState, toast, onAsk, onEditChannel, onArchived } = props
  const { section, composerSettings, setComposerSettings } = detailState
  const sectionContext: SectionContext = {
    campaign,
    changeCampaign: (update) => campaignData.changeCampaign(campaign.id, update),
    toast,
    onAsk,
    keptForms: detailState.keptForms,
    refreshGroup: detailState.refreshGroup,
    imageDraft: imageDrafts.getImageDraft(campaign),
    trackSave: detailState.trackSave,
  }
  const alerts = useLoad(
    ['campaign alerts', campaign.id],
    (signal) => loadCampaignAlerts(campaign.id, signal),
    { reloadOn: ['campaigns'], cacheForAnHour: true },
  )
  useReloadOnPanelRefresh(sectionContext, alerts)
  const reloadListAndSummary = () => void campaignData.reloadListAndSummary()

  const sections: Record<Section, () => ReactNode> = {
    brief: () => (
      <CampaignBrief
        sectionContext={sectionContext}
        onEditChannel={onEditChannel}
        onArchived={onArchived}
      />
    ),
    assets: () => (
      <CampaignAssets
        sectionContext={sectionContext}
        settings={composerSettings}
        onChange={(part) => setComposerSettings((current) => ({ ...current, ...part }))}
      />
    ),
    performance: () => (
      <CampaignPerformance
        sectionContext={sectionContext}
        adReportImports={detailState.adReportImports}
        onResultsChanged={() => {
          void alerts.reload()
          reloadListAndSummary()
        }}
      />
    ),
    log: () => <CampaignLog sectionContext={sectionContext} />,
    utm: () => <TrackingLinks sectionContext={sectionContext} />,
  }
  return (
    <>
      <CampaignAlerts
        campaignId={campaign.id}
        alerts={alerts}
        expectedCount={getExpectedAlertCount(campaign, campaignData.weeklySummary.data)}
        toast={toast}
        onDismissed={reloadListAndSummary}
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

/** Estimates the number of alerts of a campaign, to reserve their space while they load. */
function getExpectedAlertCount(campaign: Campaign, summary: WeeklySummary | undefined): number {
  // Alerts are based on results, so a campaign without any spend has none.
  if (getTotalSpend(campaign) <= 0) return 0
  // The summary only contains the number of alerts in all campaigns together.
  return summary?.active_anomalies ?? 0
}
