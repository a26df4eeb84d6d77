import {
  dictionary,
  flag,
  idAsIs,
  list,
  optional,
  number,
  object,
  text,
  textId,
  type Read,
} from '../../lib/read.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import { getLinkIfSafe } from '../../lib/urls.ts'
import {
  marketingFetchJson,
  PROGRAM_LIST_FIELDS,
  getProgramsApiPath,
} from '../../publishing/index.ts'

/** A list of recipients at the mailing service. */
export type Audience = Read<typeof readAudience>
const readAudience = object({
  id: idAsIs,
  name: text,
  member_count: optional(number),
  unsubscribe_count: optional(number),
  campaign_count: optional(number),
})

/** A newsletter, which can be a draft, scheduled or sent. */
export type Newsletter = Read<typeof readNewsletter>
const readNewsletter = object({
  id: textId,
  title: text,
  subject_line: text,
  preview_text: text,
  status: text,
  list_id: text,
  list_name: text,
  type: text,
  create_time: text,
  send_time: text,
  archive_url: getLinkIfSafe,
})

export type MailchimpTemplate = Read<typeof readMailchimpTemplate>
const readMailchimpTemplate = object({
  id: textId,
  name: text,
  thumbnail: text,
  /** Whether the template can be used. False if it is paused. */
  active: optional(flag),
  type: text,
  category: text,
  date_edited: text,
  date_created: text,
})

/**
 * Results of a sent newsletter, such as how many recipients have opened it. Rates are displayed as
 * the service sends them.
 */
export type Report = Read<typeof readReport>
const readReport = object({
  id: textId,
  campaign_title: text,
  list_id: text,
  list_name: text,
  send_time: text,
  open_rate: text,
  click_rate: text,
  emails_sent: optional(number),
  unsubscribed: optional(number),
})

/**
 * Everything that the panel lists. The `programs` regularly create newsletters, which the mailing
 * service calls campaigns.
 */
export type NewsletterData = Read<typeof readNewsletterData>
export const readNewsletterData = object({
  ...PROGRAM_LIST_FIELDS,
  /**
   * Whether Quorvin itself stores newsletter drafts for this account. Null if the response doesn't
   * contain this.
   */
  has_local_drafts: optional(flag),
  provider: object({
    connected: flag,
    audiences: list(readAudience),
    campaigns: list(readNewsletter),
    draft_campaigns: list(readNewsletter),
    scheduled_campaigns: list(readNewsletter),
    templates: list(readMailchimpTemplate),
    reports: list(readReport),
    /** Error messages for data that couldn't be loaded from the mailing service. */
    errors: dictionary(text),
  }),
})

export const loadNewsletterData = (signal: AbortSignal) =>
  marketingFetchJson(getProgramsApiPath('mailchimp'), {
    read: readNewsletterData,
    signal,
    fallbackMessage: 'Could not load newsletters.',
  })

export const ALL_AUDIENCES = 'all'

/**
 * Returns the data for one audience, or for all. Templates and figures of the whole account stay
 * the same.
 */
export function filterNewsletterDataByAudience(
  newsletterData: NewsletterData,
  audienceId: string,
): NewsletterData {
  if (audienceId === ALL_AUDIENCES) return newsletterData
  const filterByAudience = <Item extends { list_id: string }>(items: Item[]) =>
    items.filter(({ list_id }) => list_id === audienceId)
  const { provider } = newsletterData
  return {
    ...newsletterData,
    programs: filterByAudience(newsletterData.programs),
    provider: {
      ...provider,
      campaigns: filterByAudience(provider.campaigns),
      draft_campaigns: filterByAudience(provider.draft_campaigns),
      scheduled_campaigns: filterByAudience(provider.scheduled_campaigns),
      reports: filterByAudience(provider.reports),
    },
  }
}

/** Returns whether the account hasn't used newsletters yet. Templates and audiences don't count. */
export function hasNeverUsedNewsletters({
  programs,
  provider,
  has_local_drafts,
}: NewsletterData): boolean {
  const { campaigns, draft_campaigns, scheduled_campaigns, reports, errors } = provider
  const contentLists = [programs, campaigns, draft_campaigns, scheduled_campaigns, reports]
  return (
    has_local_drafts === false &&
    contentLists.every(({ length }) => length === 0) &&
    Object.keys(errors).length === 0
  )
}

export const getAudienceLabel = ({ name, member_count: members }: Audience): string =>
  [name || 'Mailchimp audience', members !== null && formatCountWithNoun(members, 'contact')]
    .filter(Boolean)
    .join(' · ')

export const getNewsletterTitle = ({
  title,
  subject_line,
}: Pick<Newsletter, 'title' | 'subject_line'>): string =>
  title || subject_line || 'Untitled campaign'

export const isNewsletterScheduled = ({ status }: Pick<Newsletter, 'status'>): boolean =>
  status === 'schedule' || status === 'scheduled'

export const formatPercentOrDash = (percent: string): string => (percent ? `${percent}%` : '—')

export const VIEWS = [
  { value: 'overview', label: 'Overview' },
  { value: 'campaigns', label: 'Campaigns' },
  { value: 'drafts', label: 'Drafts' },
  { value: 'templates', label: 'Templates' },
  { value: 'reports', label: 'Reports' },
  { value: 'programs', label: 'Programs' },
] as const

export type View = (typeof VIEWS)[number]['value']
