import { formatDate, parseServiceTime } from '../../lib/time.ts'
import { getValidTimeZone } from '../../lib/timeZones.ts'
import type { PublishingChannel, PublishingProgram } from './programs.ts'

/** Texts for the programs of one channel, including messages to the assistant. */
export interface ProgramWords {
  channel: PublishingChannel
  /** The resource whose changes concern these programs. */
  resource: 'newsletters' | 'websites'
  /** Title for all programs. */
  title: string
  /** Label for where the issues are published, such as "Site". */
  place: string
  getPlace: (program: PublishingProgram) => string
  occurrences: string
  activity: string
  /** Where the sections with issues and activity can be collapsed. */
  folds: 'phone' | 'always'
  /** The end of the plan is shown in the program's time zone, not in the user's. */
  usesProgramTimeZone: boolean
  /** Question that is asked before a program ends permanently. */
  getEndQuestion: (program: PublishingProgram) => string
  /** Message to the assistant. */
  getDiscussMessage: (program: PublishingProgram) => string
}

export const NEWSLETTER_PROGRAMS: ProgramWords = {
  channel: 'mailchimp',
  resource: 'newsletters',
  title: 'Automatic newsletters',
  place: 'Audience',
  getPlace: ({ destination, list_name: name }) =>
    destination.list_name || name || 'Mailchimp audience',
  occurrences: 'Occurrences',
  activity: 'Newsletter activity',
  folds: 'phone',
  usesProgramTimeZone: false,
  getEndQuestion: ({ name }) =>
    `End “${name}”? Quorvin will stop future occurrences and attempt to unschedule any Mailchimp campaigns that have not started sending.`,
  getDiscussMessage: ({ id, name }) =>
    `Review Mailchimp program #${id} (${name}) and tell me what needs attention.`,
}

export const BLOG_PROGRAMS: ProgramWords = {
  channel: 'wordpress',
  resource: 'websites',
  title: 'Publishing programs',
  place: 'Site',
  getPlace: ({ destination, site_name: name }) => destination.site_name || name,
  occurrences: 'Upcoming and saved posts',
  activity: 'Editorial activity',
  folds: 'always',
  usesProgramTimeZone: true,
  getEndQuestion: ({ name }) =>
    `End “${name}”? Quorvin will stop future occurrences and attempt to return provider-scheduled posts to draft.`,
  getDiscussMessage: ({ id, name }) =>
    `Review WordPress editorial program #${id} (${name}) and tell me what needs attention.`,
}

/** Turns `needs_input` into "needs input". */
export const replaceUnderscores = (key: string): string => key.replaceAll('_', ' ')

export const approvalLabel = ({ approval_mode: mode }: PublishingProgram): string =>
  ({ standing: 'Automatic', approve_each: 'Approval each time' })[mode] ?? replaceUnderscores(mode)

/** Returns for example "03/10/2026, 9:00 AM EDT", in the given time zone or else in the user's. */
export function formatProgramTime(time: string, zone?: string): string {
  const date = parseServiceTime(time)
  if (!date) return '—'
  return formatDate(date, {
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    hour: 'numeric',
    minute: '2-digit',
    timeZoneName: 'short',
    ...(zone && { timeZone: getValidTimeZone(zone) }),
  })
}

/** Turns "13:05" into "1:05 PM". */
export function formatClockTime(time: string): string {
  const date = new Date(`2000-01-01T${time}Z`)
  if (!/^\d\d:\d\d/.test(time) || Number.isNaN(date.getTime())) return '—'
  return formatDate(date, { hour: 'numeric', minute: '2-digit', timeZone: 'UTC' })
}
