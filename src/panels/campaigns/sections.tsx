import type { ReactNode } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import { Alerts } from './brief/Alerts.tsx'
import { Brief } from './brief/Brief.tsx'
import { loadAlerts } from './brief/brief.ts'
import type { Channel } from './campaigns.ts'
import type { Desk } from './desk.ts'
import type { Section } from './guides/guides.ts'
import { ViewGuide } from './guides/ViewGuide.tsx'
import { TrackingLinks } from './links/TrackingLinks.tsx'
import { CampaignLog } from './log/CampaignLog.tsx'

export const SECTIONS: { value: Section; label: string }[] = [
  { value: 'brief', label: 'Brief' },
  { value: 'log', label: 'Log' },
  { value: 'utm', label: 'Tracking links (UTM)' },
]

interface CampaignSectionProps {
  section: Section
  desk: Desk
  onChannel: (channel: Channel | null) => void
  archive: { busy: boolean; error: string | null; run: () => void }
}

/** One part of the open campaign, below what wants attention in all of them. */
export function CampaignSection({ section, desk, onChannel, archive }: CampaignSectionProps) {
  const { campaign, onAsk } = desk
  const alerts = useLoad(
    ['campaign alerts', campaign.id],
    (signal) => loadAlerts(campaign.id, signal),
    { news: ['campaigns'] },
  )
  const sections: Partial<Record<Section, () => ReactNode>> = {
    brief: () => <Brief desk={desk} onChannel={onChannel} archive={archive} />,
    log: () => <CampaignLog desk={desk} />,
    utm: () => <TrackingLinks desk={desk} />,
  }
  return (
    <>
      <Alerts campaign={campaign.id} alerts={alerts} tell={desk.tell} />
      <ViewGuide
        key={section}
        view={section}
        onAsk={
          onAsk &&
          ((question) => onAsk(`For campaign #${campaign.id}, "${campaign.name}": ${question}`))
        }
      />
      {sections[section]?.()}
    </>
  )
}
