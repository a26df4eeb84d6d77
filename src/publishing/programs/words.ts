import { formatDate, parseServiceTime } from '../../lib/time.ts'
import { knownZone } from '../../lib/zones.ts'
import type { PublishingChannel, PublishingProgram } from './programs.ts'

/** What programs of one channel are called, and what the assistant is asked about them. */
export interface ProgramWords {
  channel: PublishingChannel
  /** The resource whose news is about them. */
  news: 'newsletters' | 'websites'
  /** All of them. */
  title: string
  /** Where their issues go, such as "Site". */
  place: string
  placeOf: (program: PublishingProgram) => string
  occurrences: string
  activity: string
  /** Where what was planned and done folds away. */
  folds: 'phone' | 'always'
  /** The detail tells the end of the plan by the program's own clock, not by the reader's. */
  endsByOwnClock: boolean
  /** What is asked before one ends for good. */
  ending: (program: PublishingProgram) => string
  /** Goes to the assistant. */
  discuss: (program: PublishingProgram) => string
}

export const NEWSLETTER_PROGRAMS: ProgramWords = {
  channel: 'mailchimp',
  news: 'newsletters',
  title: 'Automatic newsletters',
  place: 'Audience',
  placeOf: ({ destination, list_name: name }) =>
    destination.list_name || name || 'Mailchimp audience',
  occurrences: 'Occurrences',
  activity: 'Newsletter activity',
  folds: 'phone',
  endsByOwnClock: false,
  ending: ({ name }) =>
    `End “${name}”? Quorvin will stop future occurrences and attempt to unschedule any Mailchimp campaigns that have not started sending.`,
  discuss: ({ id, name }) =>
    `Review Mailchimp program #${id} (${name}) and tell me what needs attention.`,
}

export const BLOG_PROGRAMS: ProgramWords = {
  channel: 'wordpress',
  news: 'websites',
  title: 'Publishing programs',
  place: 'Site',
  placeOf: ({ destination, site_name: name }) => destination.site_name || name,
  occurrences: 'Upcoming and saved posts',
  activity: 'Editorial activity',
  folds: 'always',
  endsByOwnClock: true,
  ending: ({ name }) =>
    `End “${name}”? Quorvin will stop future occurrences and attempt to return provider-scheduled posts to draft.`,
  discuss: ({ id, name }) =>
    `Review WordPress editorial program #${id} (${name}) and tell me what needs attention.`,
}

/** `needs_input` is "needs input". */
export const spaced = (key: string): string => key.replaceAll('_', ' ')

export const approvalLabel = ({ approval_mode: mode }: PublishingProgram): string =>
  ({ standing: 'Automatic', approve_each: 'Approval each time' })[mode] ?? spaced(mode)

/** "03/10/2026, 9:00 AM EDT" by the clock of that zone, else by the reader's. */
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
    ...(zone && { timeZone: knownZone(zone) }),
  })
}

/** "13:05" is "1:05 PM". */
export function formatClockTime(time: string): string {
  const date = new Date(`2000-01-01T${time}Z`)
  if (!/^\d\d:\d\d/.test(time) || Number.isNaN(date.getTime())) return '—'
  return formatDate(date, { hour: 'numeric', minute: '2-digit', timeZone: 'UTC' })
}
