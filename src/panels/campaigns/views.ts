import type { Campaign, Channel } from './campaigns.ts'

export type View =
  | { at: 'list' }
  | { at: 'archived' }
  | { at: 'new' }
  | { at: 'detail'; campaignId: number }
  | { at: 'edit'; campaign: Campaign }
  | { at: 'channel'; campaign: Campaign; channel: Channel | null }

/** Returns the id of the campaign that is displayed or edited, or null if none is open. */
export function getOpenCampaignId(view: View): number | null {
  if (view.at === 'detail') return view.campaignId
  return 'campaign' in view ? view.campaign.id : null
}

export function getTitle(view: View, campaign: Campaign | undefined): string {
  switch (view.at) {
    case 'list':
      return 'Campaigns'
    case 'archived':
      return 'Archived'
    case 'new':
      return 'New Campaign'
    case 'detail':
      return campaign?.name || 'Campaign'
    case 'edit':
      return 'Edit Campaign'
    case 'channel':
      return view.channel ? 'Edit Channel' : 'Add Channel'
  }
}

/** Returns where the back button leads, or null in the list of campaigns. */
export function getBackLink(view: View): { label: string; view: View } | null {
  if (view.at === 'list') return null
  if (view.at === 'channel')
    return { label: 'Back to Campaign', view: { at: 'detail', campaignId: view.campaign.id } }
  return { label: 'Back to Campaigns', view: { at: 'list' } }
}
