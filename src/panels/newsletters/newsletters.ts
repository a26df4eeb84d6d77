import {
  dictionary,
  flag,
  idAsIs,
  list,
  maybe,
  number,
  record,
  text,
  textId,
  type Read,
} from '../../lib/read.ts'
import { plural } from '../../lib/text.ts'
import { linkAddress } from '../../lib/urls.ts'
import { marketingFetchJson, PROGRAMS, programsPath } from '../../publishing/index.ts'

/** People who get newsletters, as the mailing service lists them. */
export type Audience = Read<typeof readAudience>
const readAudience = record({
  id: idAsIs,
  name: text,
  member_count: maybe(number),
  unsubscribe_count: maybe(number),
  campaign_count: maybe(number),
})

/** One mailing, whether it is a draft, has its time, or has gone out. */
export type Mailing = Read<typeof readMailing>
const readMailing = record({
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
  archive_url: linkAddress,
})

export type MailingTemplate = Read<typeof readTemplate>
const readTemplate = record({
  id: textId,
  name: text,
  thumbnail: text,
  /** False is a paused one. */
  active: maybe(flag),
  type: text,
  category: text,
  date_edited: text,
  date_created: text,
})

/** What has come of a mailing. Rates are shown as they were sent. */
export type Report = Read<typeof readReport>
const readReport = record({
  id: textId,
  campaign_title: text,
  list_id: text,
  list_name: text,
  send_time: text,
  open_rate: text,
  click_rate: text,
  emails_sent: maybe(number),
  unsubscribed: maybe(number),
})

export type Desk = Read<typeof readDesk>
export const readDesk = record({
  ...PROGRAMS,
  /** Null where the service doesn't say it. */
  has_local_drafts: maybe(flag),
  provider: record({
    connected: flag,
    audiences: list(readAudience),
    campaigns: list(readMailing),
    draft_campaigns: list(readMailing),
    scheduled_campaigns: list(readMailing),
    templates: list(readTemplate),
    reports: list(readReport),
    /** What couldn't be read from the mailing service, and why. */
    errors: dictionary(text),
  }),
})

export const loadDesk = (signal: AbortSignal) =>
  marketingFetchJson(programsPath('mailchimp'), {
    read: readDesk,
    signal,
    fallback: 'Could not load newsletters.',
  })

export const ALL_AUDIENCES = 'all'

/** The desk of one audience, or of all. What counts the whole account, and templates, stay. */
export function deskOf(desk: Desk, audienceId: string): Desk {
  if (audienceId === ALL_AUDIENCES) return desk
  const only = <Item extends { list_id: string }>(items: Item[]) =>
    items.filter(({ list_id }) => list_id === audienceId)
  const { provider } = desk
  return {
    ...desk,
    programs: only(desk.programs),
    provider: {
      ...provider,
      campaigns: only(provider.campaigns),
      draft_campaigns: only(provider.draft_campaigns),
      scheduled_campaigns: only(provider.scheduled_campaigns),
      reports: only(provider.reports),
    },
  }
}

/** Nobody has begun with newsletters here: templates and audiences say nothing of that. */
export function isUntouched({ programs, provider, has_local_drafts }: Desk): boolean {
  const { campaigns, draft_campaigns, scheduled_campaigns, reports, errors } = provider
  const works = [programs, campaigns, draft_campaigns, scheduled_campaigns, reports]
  return (
    has_local_drafts === false &&
    works.every(({ length }) => length === 0) &&
    Object.keys(errors).length === 0
  )
}

export const audienceLabel = ({ name, member_count: members }: Audience): string =>
  [name || 'Mailchimp audience', members !== null && plural(members, 'contact')]
    .filter(Boolean)
    .join(' · ')

export const titleOf = ({ title, subject_line }: Pick<Mailing, 'title' | 'subject_line'>): string =>
  title || subject_line || 'Untitled campaign'

/** Its time may still be to come. */
export const isScheduled = ({ status }: Pick<Mailing, 'status'>): boolean =>
  status === 'schedule' || status === 'scheduled'

export const rate = (percent: string): string => (percent ? `${percent}%` : '—')

export const VIEWS = [
  { value: 'overview', label: 'Overview' },
  { value: 'campaigns', label: 'Campaigns' },
  { value: 'drafts', label: 'Drafts' },
  { value: 'templates', label: 'Templates' },
  { value: 'reports', label: 'Reports' },
  { value: 'programs', label: 'Programs' },
] as const

export type View = (typeof VIEWS)[number]['value']
