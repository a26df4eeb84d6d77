/*
 * Supplies the starting values of the campaign and channel forms: a blank draft for a new record,
 * or one copied from an existing record. The draft types are derived from the blank constants, so
 * a field added to a constant doesn't compile until its converter fills it too.
 */
import type { Campaign, Channel } from '../campaigns.ts'

/**
 * The casts keep `company_id` and `budget` open to numbers; a plain `null` would also give the
 * draft type only `null`.
 */
export const NEW_CAMPAIGN = {
  name: '',
  company_id: null as number | null,
  objective: '',
  budget: null as number | null,
  start_date: '',
  end_date: '',
  target_geo: '',
  target_audience: '',
  notes: '',
}

/**
 * Editable fields of a campaign. The status isn't one of them, because users change it in the chat.
 */
export type CampaignDraft = typeof NEW_CAMPAIGN

/**
 * Missing texts become '' for the text inputs, while a missing company or budget stays null.
 */
export const toCampaignDraft = (campaign: Campaign): CampaignDraft => ({
  name: campaign.name,
  company_id: campaign.company_id,
  objective: campaign.objective ?? '',
  budget: campaign.budget,
  start_date: campaign.start_date,
  end_date: campaign.end_date,
  target_geo: campaign.target_geo ?? '',
  target_audience: campaign.target_audience ?? '',
  notes: campaign.notes ?? '',
})

export const NEW_CHANNEL = {
  platform: 'other',
  status: 'planning',
  budget: null as number | null,
  start_date: '',
  end_date: '',
  vendor_name: '',
  vendor_contact: '',
  placement_description: '',
  tracking_method: '',
  notes: '',
}

/** Editable fields of a campaign's channel. */
export type ChannelDraft = typeof NEW_CHANNEL

/**
 * `||` also replaces an empty platform or status, so '' becomes 'other' or 'planning'. The texts
 * use `??`, which only replaces null and undefined.
 */
export const toChannelDraft = (channel: Channel): ChannelDraft => ({
  platform: channel.platform || 'other',
  status: channel.status || 'planning',
  budget: channel.budget,
  start_date: channel.start_date,
  end_date: channel.end_date,
  vendor_name: channel.vendor_name ?? '',
  vendor_contact: channel.vendor_contact ?? '',
  placement_description: channel.placement_description ?? '',
  tracking_method: channel.tracking_method ?? '',
  notes: channel.notes ?? '',
})
