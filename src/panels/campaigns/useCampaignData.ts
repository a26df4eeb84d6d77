import { useLoad } from '../../kit/data/index.ts'
import {
  loadArchivedCampaigns,
  loadCampaigns,
  loadCompanies,
  loadWeeklyCampaignSummary,
  type Campaign,
  type Channel,
} from './campaigns.ts'

export type CampaignData = ReturnType<typeof useCampaignData>

interface CampaignDataOptions {
  /** ID of the client whose weekly summary is displayed, or null for all clients. */
  summaryClientId: number | null
  isArchiveOpen: boolean
}

/**
 * Loads everything that the Campaigns panel lists. Also returns functions that add saved changes to
 * the loaded list. The clients of campaigns are the account's companies.
 */
export function useCampaignData({ summaryClientId, isArchiveOpen }: CampaignDataOptions) {
  const reloadOptions = { reloadOn: ['campaigns'] } as const
  const list = useLoad(['campaigns'], (signal) => loadCampaigns(signal), reloadOptions)
  const weeklySummary = useLoad(
    ['campaign rollup', summaryClientId],
    (signal) => loadWeeklyCampaignSummary(summaryClientId, signal),
    { ...reloadOptions, keepPreviousData: true },
  )
  const companies = useLoad(['campaign clients'], loadCompanies)
  const archived = useLoad(['archived campaigns'], loadArchivedCampaigns, {
    ...reloadOptions,
    enabled: isArchiveOpen,
  })

  const changeCampaign = (campaignId: number, update: (current: Campaign) => Campaign) =>
    list.setData((current) => ({
      ...current,
      campaigns: current.campaigns.map((campaign) =>
        campaign.id === campaignId ? update(campaign) : campaign,
      ),
    }))

  return {
    list,
    weeklySummary,
    companies,
    archived,
    changeCampaign,

    /** Replaces a saved campaign in the list, or adds a new one at the top. */
    addOrReplaceCampaign(savedCampaign: Campaign) {
      // `setData` only changes a list that has loaded. If loading has failed, try it again.
      if (!list.data) void list.reload()
      list.setData(({ campaigns }) => ({
        has_records: true,
        campaigns: replaceOrAdd(campaigns, savedCampaign, 'first'),
      }))
    },
    addOrReplaceChannel: (campaignId: number, savedChannel: Channel) =>
      changeCampaign(campaignId, (campaign) => ({
        ...campaign,
        // The service calls the channels of a campaign its platforms.
        platforms: replaceOrAdd(campaign.platforms, savedChannel, 'last'),
      })),
    removeCampaign: (campaignId: number) =>
      list.setData((current) => ({
        ...current,
        campaigns: current.campaigns.filter(({ id }) => id !== campaignId),
      })),
    reloadListAndSummary: () => Promise.all([list.reload(), weeklySummary.reload()]),
  }
}

function replaceOrAdd<Item extends { id: number }>(
  items: readonly Item[],
  savedItem: Item,
  newPosition: 'first' | 'last',
): Item[] {
  if (items.some(({ id }) => id === savedItem.id))
    return items.map((item) => (item.id === savedItem.id ? savedItem : item))
  return newPosition === 'first' ? [savedItem, ...items] : [...items, savedItem]
}
