import type { Channel } from '../campaigns.ts'

const env = import.meta.env as Record<string, string | undefined>

const CONSOLES: Readonly<
  Record<
    string,
    { title: string; getUrl: (account: string, campaign: string) => string } | undefined
  >
> = {
  google: {
    title: 'Open in Google Ads',
    getUrl: (account, campaign) =>
      `${env['VITE_GOOGLE_ADS']}/aw/campaigns?ocid=&campaignId=${campaign}&__c=${account}`,
  },
  meta: {
    title: 'Open in Meta Ads Manager',
    getUrl(account, campaign) {
      const page = `${env['VITE_META_ADS']}/adsmanager/manage/campaigns`
      const act = account.replace(/^act_/, '')
      if (!campaign) return `${page}?act=${act}`
      return `${page}?${new URLSearchParams({ act, selected_campaign_ids: campaign })}`
    },
  },
  linkedin: {
    title: 'Open in LinkedIn',
    getUrl: (account, campaign) =>
      `${env['VITE_LINKEDIN_ADS']}/campaignmanager/accounts/${account}/campaigns/${campaign}`,
  },
}

type ChannelIds = Pick<Channel, 'platform' | 'external_account_id' | 'external_campaign_id'>

/**
 * Returns a link to the ad platform where the ads of a campaign's channel are managed. Null if the
 * platform isn't supported or the channel has no account ID.
 */
export function getAdConsoleLink(channel: ChannelIds): { title: string; url: string } | null {
  const { platform, external_account_id: account, external_campaign_id: campaign } = channel
  const adPlatform = Object.hasOwn(CONSOLES, platform) && CONSOLES[platform]
  if (!adPlatform || !account) return null
  // These ids come from another service, so escape them before using them in a URL.
  const [safeAccount, safeCampaign] = [account, campaign ?? ''].map(encodeURIComponent)
  return { title: adPlatform.title, url: adPlatform.getUrl(safeAccount ?? '', safeCampaign ?? '') }
}
