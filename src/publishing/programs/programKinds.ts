import type { PublishingChannel, PublishingProgram } from './programs.ts'

/** The texts and settings in which programs for newsletters and for articles differ. */
export interface ProgramKind {
  channel: PublishingChannel
  /** The kind of data that is reported as changed when a recurring publishing plan changes. */
  resource: 'newsletters' | 'websites'
  /** Title of the list of programs. */
  title: string
  /** Label for where the issues are published, such as "Site". */
  destinationLabel: string
  getDestinationName: (program: PublishingProgram) => string
  occurrencesTitle: string
  activityTitle: string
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

export const NEWSLETTER_PROGRAMS: ProgramKind = {
  channel: 'mailchimp',
  resource: 'newsletters',
  title: 'Automatic newsletters',
  destinationLabel: 'Audience',
  getDestinationName: ({ destination, list_name: name }) =>
    destination.list_name || name || 'Mailchimp audience',
  occurrencesTitle: 'Occurrences',
  activityTitle: 'Newsletter activity',
  collapsible: 'phone',
  usesProgramTimeZone: false,
  getEndQuestion: ({ name }) =>
    `End “${name}”? Quorvin will stop future occurrences and attempt to unschedule any Mailchimp campaigns that have not started sending.`,
  getDiscussMessage: ({ id, name }) =>
    `Review Mailchimp program #${id} (${name}) and tell me what needs attention.`,
}

export const BLOG_PROGRAMS: ProgramKind = {
  channel: 'wordpress',
  resource: 'websites',
  title: 'Publishing programs',
  destinationLabel: 'Site',
  getDestinationName: ({ destination, site_name: name }) => destination.site_name || name,
  occurrencesTitle: 'Upcoming and saved posts',
  activityTitle: 'Editorial activity',
  collapsible: 'always',
  usesProgramTimeZone: true,
  getEndQuestion: ({ name }) =>
    `End “${name}”? Quorvin will stop future occurrences and attempt to return provider-scheduled posts to draft.`,
  getDiscussMessage: ({ id, name }) =>
    `Review WordPress editorial program #${id} (${name}) and tell me what needs attention.`,
}
