import { formatDateWithOptions, parseTimeFromService } from '../../lib/time.ts'
import { getValidTimeZone } from '../../lib/timeZones.ts'
import type { PublishingChannel, PublishingProgram } from './programs.ts'

/**
 * Texts and settings for recurring plans. There is one set for newsletters and one for articles.
 */
export interface ProgramTexts {
  channel: PublishingChannel
  /** The kind of data that is reported as changed when a recurring publishing plan changes. */
  resource: 'newsletters' | 'websites'
  /** Title of the list of programs. */
  title: string
  /** Label for where the issues are published, such as "Site". */
  destinationLabel: string
  getDestinationName: (program: PublishingProgram) => string
  occurrences: string
  activity: string
  /**
   * Whether the lists of a program's publications and activity can be collapsed on all devices, or
   * only on phones.
   */
  collapsible: 'phone' | 'always'
  /** Whether to show the end of the plan in the program's time zone instead of the user's. */
  usesProgramTimeZone: boolean
  /** Returns the question that the user has to confirm before a program is ended. */
  getEndQuestion: (program: PublishingProgram) => string
  /** Returns the message that asks the assistant about a program. */
  getDiscussMessage: (program: PublishingProgram) => string
}

export const NEWSLETTER_PROGRAMS: ProgramTexts = {
  channel: 'mailchimp',
  resource: 'newsletters',
  title: 'Automatic newsletters',
  destinationLabel: 'Audience',
  getDestinationName: ({ destination, list_name: name }) =>
    destination.list_name || name || 'Mailchimp audience',
  occurrences: 'Occurrences',
  activity: 'Newsletter activity',
  collapsible: 'phone',
  usesProgramTimeZone: false,
  getEndQuestion: ({ name }) =>
    `End “${name}”? Quorvin will stop future occurrences and attempt to unschedule any Mailchimp campaigns that have not started sending.`,
  getDiscussMessage: ({ id, name }) =>
    `Review Mailchimp program #${id} (${name}) and tell me what needs attention.`,
}

export const BLOG_PROGRAMS: ProgramTexts = {
  channel: 'wordpress',
  resource: 'websites',
  title: 'Publishing programs',
  destinationLabel: 'Site',
  getDestinationName: ({ destination, site_name: name }) => destination.site_name || name,
  occurrences: 'Upcoming and saved posts',
  activity: 'Editorial activity',
  collapsible: 'always',
  usesProgramTimeZone: true,
  getEndQuestion: ({ name }) =>
    `End “${name}”? Quorvin will stop future occurrences and attempt to return provider-scheduled posts to draft.`,
  getDiscussMessage: ({ id, name }) =>
    `Review WordPress editorial program #${id} (${name}) and tell me what needs attention.`,
}

/** Turns `needs_input` into "needs input". */
export const replaceUnderscores = (key: string): string => key.replaceAll('_', ' ')

export const getApprovalModeLabel = ({ approval_mode: mode }: PublishingProgram): string =>
  ({ standing: 'Automatic', approve_each: 'Approval each time' })[mode] ?? replaceUnderscores(mode)

/**
 * Formats a date and time, for example as "03/10/2026, 9:00 AM EDT". Uses the user's time zone if
 * `zone` is missing.
 */
export function formatProgramDateTime(time: string, zone?: string): string {
  const date = parseTimeFromService(time)
  if (!date) return '—'
  return formatDateWithOptions(date, {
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
  return formatDateWithOptions(date, { hour: 'numeric', minute: '2-digit', timeZone: 'UTC' })
}
