/*
 * Defines the shape of campaigns and their channels, loads them from the service and prepares them
 * for lists. The readers come first, and the types are derived from them, so a field is added in
 * one place. Loading functions send their requests through a shared client and return what the
 * readers made of the answer. Filtering, grouping and totals then work on these records without
 * changing them. The request client and the readers of single records are also used by the modules
 * that save campaigns and show their briefs.
 */
import type { Tone } from '../../kit/ui/index.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import { formatMoney, sumMoney } from '../../lib/money.ts'
import {
  dateWithoutTime,
  toObjectOrEmpty,
  flag,
  id,
  list,
  optional,
  number,
  object,
  text,
  type Read,
} from '../../lib/read.ts'

export const readChannel = object({
  id,
  platform: text,
  status: text,
  budget: optional(number),
  start_date: dateWithoutTime,
  end_date: dateWithoutTime,
  vendor_name: optional(text),
  vendor_contact: optional(text),
  placement_description: optional(text),
  tracking_method: optional(text),
  notes: optional(text),
  external_account_id: optional(text),
  external_campaign_id: optional(text),
})
export type Channel = Read<typeof readChannel>

export const readCampaign = object({
  id,
  name: text,
  overall_status: text,
  /** Older name of the field `overall_status`. Some records only have this one. */
  status: text,
  company_id: optional(number),
  company_name: optional(text),
  objective: optional(text),
  target_geo: optional(text),
  target_audience: optional(text),
  notes: optional(text),
  budget: optional(number),
  start_date: dateWithoutTime,
  end_date: dateWithoutTime,
  is_archived: flag,
  platforms: list(readChannel),
  performance_summary: object({ total_spend: number }),
})
export type Campaign = Read<typeof readCampaign>

/**
 * Used for both the current and the archived list.
 */
const readCampaigns = object({ campaigns: list(readCampaign), has_records: optional(flag) })
export type Campaigns = Read<typeof readCampaigns>

const readWeeklySummary = object({
  totals: object({
    campaigns_with_data: number,
    spend: number,
    clicks: number,
    conversions: number,
    blended_cpl: number,
  }),
  active_anomalies: number,
  by_company: list(
    object({
      company_id: optional(number),
      company_name: text,
      campaign_count: number,
      spend: number,
    }),
  ),
})
export type WeeklySummary = Read<typeof readWeeklySummary>

/**
 * Companies may have their name in either field. `loadCompanies` merges the two.
 */
const readCompany = object({ id, company_name: text, name: text })

export const STATUSES = [
  { value: 'planning', label: 'Planning' },
  { value: 'ready', label: 'Ready' },
  { value: 'active', label: 'Active' },
  { value: 'paused', label: 'Paused' },
  { value: 'completed', label: 'Completed' },
] as const

/**
 * `StatusFilter` is derived from this list, so a status added to `STATUSES` becomes a valid filter
 * too.
 */
export const STATUS_FILTERS = [{ value: 'all', label: 'All' }, ...STATUSES] as const
export type StatusFilter = (typeof STATUS_FILTERS)[number]['value']

/**
 * The status is free text from the service, so a lookup can fail. The compiler therefore doesn't
 * report a status that is missing here: add new ones by hand.
 */
export const STATUS_TONES: Readonly<Record<string, Tone | undefined>> = {
  planning: 'info',
  ready: 'warning',
  active: 'success',
  paused: 'high',
  completed: 'neutral',
}

export const CHANNELS = [
  { value: 'google', label: 'Google Ads' },
  { value: 'meta', label: 'Meta (FB/IG)' },
  { value: 'linkedin', label: 'LinkedIn' },
  { value: 'radio', label: 'Radio' },
  { value: 'print', label: 'Print' },
  { value: 'tv', label: 'TV' },
  { value: 'direct_mail', label: 'Direct Mail' },
  { value: 'sponsorship', label: 'Sponsorship' },
  { value: 'other', label: 'Other' },
] as const

/**
 * An unknown channel is displayed under the name the service uses for it.
 */
export const getChannelLabel = ({ platform }: Pick<Channel, 'platform'>): string =>
  CHANNELS.find(({ value }) => value === platform)?.label ?? platform

/**
 * Addresses are relative to `base`, so an empty one stands for the list of campaigns itself.
 */
export const campaignRequest = createHttpClient({
  base: '/api/campaigns',
  errorMessageSources: ['error', 'firstFieldError', 'message'],
  fallbackMessage: (status) => `Campaign request failed (HTTP ${status}).`,
  sendsXhrHeader: true,
})

/**
 * A separate client, because the companies aren't below the base address of the campaigns.
 */
const requestCompanies = createHttpClient(
  getDefaultErrorMessageOptions('The company list could not be loaded.'),
)

export const LOAD_ERROR = 'Campaigns could not be loaded. Your existing list has been kept.'

/**
 * Callers can pass their own error messages, as the default text only fits where an earlier list
 * stays visible.
 */
export const loadCampaigns = (
  signal: AbortSignal,
  errorMessages = getDefaultErrorMessageOptions(LOAD_ERROR),
): Promise<Campaigns> => campaignRequest('', { signal, read: readCampaigns, ...errorMessages })

export const loadArchivedCampaigns = (signal: AbortSignal): Promise<Campaign[]> =>
  campaignRequest('/archived', {
    signal,
    read: readCampaigns,
    ...getDefaultErrorMessageOptions('Archived campaigns could not be loaded.'),
  }).then(({ campaigns }) => campaigns)

export const loadWeeklyCampaignSummary = (
  company_id: number | null,
  signal: AbortSignal,
): Promise<WeeklySummary> =>
  campaignRequest('/rollup', {
    query: { days: 7, company_id },
    signal,
    read: readWeeklySummary,
    ...getDefaultErrorMessageOptions('Campaign rollup could not be loaded.'),
  })

export const loadCompanies = (signal: AbortSignal) =>
  requestCompanies('/api/companies', {
    signal,
    // The service may answer with a bare array or with an object that has the array in
    // `companies`. `||` also skips empty names, so a company with two empty names is called
    // "Unnamed".
    read: (answer) =>
      list(readCompany)(Array.isArray(answer) ? answer : toObjectOrEmpty(answer)['companies']).map(
        ({ id: company, company_name, name }) => ({
          id: company,
          company_name: company_name || name || 'Unnamed',
        }),
      ),
  })
export type Company = Awaited<ReturnType<typeof loadCompanies>>[number]

/** Formats an amount of money. An unknown amount is displayed as a dash, not as $0.00. */
export const formatMoneyOrDash = (amount: number | null): string =>
  amount === null ? '—' : formatMoney(amount)

/**
 * Returns the status of a campaign, or an empty string if it has none. A campaign without a status
 * is displayed as "Planning", but only listed under "All".
 */
export const getCampaignStatus = ({ overall_status, status }: Campaign): string =>
  overall_status || status

/**
 * Archived campaigns are left out under every filter, including "All". A campaign without a status
 * has an empty one, which equals none of the other filters.
 */
export const filterCampaignsByStatus = (
  campaigns: readonly Campaign[],
  statusFilter: StatusFilter,
): Campaign[] =>
  campaigns.filter(
    (campaign) =>
      !campaign.is_archived &&
      (statusFilter === 'all' || getCampaignStatus(campaign) === statusFilter),
  )

interface CompanyGroup {
  /**
   * Name of the client whose campaigns are in this group. Empty for the account's own campaigns.
   */
  name: string
  /**
   * In the order in which they were passed in.
   */
  campaigns: Campaign[]
  spent: number
}

/** Groups campaigns by client, in alphabetical order. Those without a client come last. */
export function groupCampaignsByCompany(campaigns: readonly Campaign[]): CompanyGroup[] {
  const groups = new Map<string, Campaign[]>()
  for (const campaign of campaigns) {
    // Null and an empty name become the same key, so campaigns without a client form one group.
    const name = campaign.company_name ?? ''
    groups.set(name, [...(groups.get(name) ?? []), campaign])
  }
  // The first part compares 1 for the empty name with 0 for the others, which moves the empty one
  // to the end. Between "Yard" and "Bakery" it is 0 - 0, so the alphabet decides. Without it, the
  // empty name would come first.
  return [...groups]
    .toSorted(([a], [b]) => Number(a === '') - Number(b === '') || a.localeCompare(b))
    .map(([name, groupCampaigns]) => ({
      name,
      campaigns: groupCampaigns,
      spent: sumMoney(groupCampaigns.map(getTotalSpend)),
    }))
}

/**
 * Reads the total without a check because `readCampaign` supplies the summary object even if the
 * service sent none.
 */
export const getTotalSpend = (campaign: Campaign): number =>
  campaign.performance_summary.total_spend
