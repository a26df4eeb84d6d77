/*
 * Provides sample mailboxes, outside services and the abilities of some of them. The mailboxes are
 * exported as partial records, while the services are written in two short tables, personal and
 * company, and pass through `complete`, which fills in what they leave out, before they are joined
 * into one list. The abilities are tied to services by key alone, so renaming a service's key
 * means renaming it there too. Everything is built from top to bottom when the module is loaded.
 */
import { ACCOUNT } from '../company.ts'
import { daysFromNow } from '../dates.ts'
import type { Mailbox, OutsideService } from '../routes/integrations.ts'

/**
 * Has to stand above the tables, because they call it while they are being built; further down,
 * loading the module would throw. The ending `.example` is reserved, so no such address can belong
 * to a real mailbox.
 */
const at = (name: string) => `${name}@${ACCOUNT.slug}.example`

/** One that does everything, one for mail alone, one that may only be read, and one to sign in to again. */
export const MAILBOXES: Partial<Mailbox>[] = [
  {
    uuid: '5f0c8f0e-6f6e-4f0b-9a53-0d1f5f6f7a01',
    provider: 'gmail',
    label: 'Office',
    email_address: at('office'),
    is_default_email: true,
    is_default_calendar: true,
    credential_source: 'company',
    default_calendar_id: 'crew',
    default_calendar_name: 'Crew',
    calendars: [
      { id: 'office', name: 'Office', provider_default: true },
      { id: 'crew', name: 'Crew', provider_default: false },
    ],
  },
  {
    uuid: '5f0c8f0e-6f6e-4f0b-9a53-0d1f5f6f7a02',
    provider: 'imap',
    label: 'Estimates',
    email_address: at('estimates'),
    host: `mail.${ACCOUNT.slug}.example`,
  },
  {
    uuid: '5f0c8f0e-6f6e-4f0b-9a53-0d1f5f6f7a03',
    provider: 'outlook',
    label: 'Maya’s Outlook',
    email_address: at('maya'),
    can_write: false,
    calendar_error: 'Microsoft did not open this calendar. Reference: CAL-4417',
  },
  {
    uuid: '5f0c8f0e-6f6e-4f0b-9a53-0d1f5f6f7a04',
    provider: 'gmail',
    label: 'Old office',
    email_address: 'brightwater.roofing@mail.example',
    status: 'expired',
  },
]

/**
 * Name and category are required because `complete` has no default for them. Any other field may
 * be left out here. If `OutsideService` gets another required field, the compiler reports it in
 * `complete` until there is a default for it.
 */
type Sample = Partial<OutsideService> & Pick<OutsideService, 'name' | 'category'>

/** What each person connects for themselves. Mail and calendars follow the mailboxes. */
const OWN: Record<string, Sample> = {
  gmail: { name: 'Gmail', category: 'email', description: 'Read and answer mail.' },
  outlook_email: { name: 'Outlook', category: 'email', description: 'Read and answer mail.' },
  google_calendar: { name: 'Google Calendar', category: 'calendars' },
  outlook_calendar: { name: 'Outlook Calendar', category: 'calendars' },
  google_drive: {
    name: 'Google Drive',
    category: 'documents',
    description: 'Photos and papers of every job.',
    connection_status: 'connected',
    connected_account: at('office'),
  },
  onedrive: { name: 'OneDrive', category: 'documents', connection_status: 'connected' },
}

/**
 * What is connected once for the whole company. An entry without a status, such as Confluence,
 * ends up as 'disconnected'. The others cover different states: Bluebeam is in planning, Google
 * Chat is still to come, Jira and Mailchimp have an error along with its message, PayPal is
 * connected without its webhook, and Square still needs one of its two locations to be chosen.
 * Zoho People sets its own `connect_level`, against the default for this table.
 */
const COMPANY: Record<string, Sample> = {
  jobnimbus: {
    name: 'JobNimbus',
    category: 'verticals',
    description: 'Jobs, contacts and the schedule.',
    connection_status: 'active',
  },
  bluebeam: {
    name: 'Bluebeam',
    category: 'verticals',
    connection_status: 'planning',
    capability_stage: 'access_required',
    requestable: true,
  },
  slack: {
    name: 'Slack',
    category: 'communication',
    description: 'Channels and messages of the crew.',
    connection_status: 'connected',
  },
  microsoft_teams: { name: 'Microsoft Teams', category: 'communication', oauth_configured: true },
  google_chat: {
    name: 'Google Chat',
    category: 'communication',
    connection_status: 'coming_soon',
  },
  trello: {
    name: 'Trello',
    category: 'project_management',
    description: 'The crew’s board.',
    connection_status: 'connected',
    oauth_configured: true,
  },
  jira: {
    name: 'Jira',
    category: 'project_management',
    connection_status: 'error',
    connection_error: 'Jira asks to be connected again.',
  },
  confluence: { name: 'Confluence', category: 'documents' },
  asana: { name: 'Asana', category: 'project_management', oauth_configured: true },
  monday: { name: 'Monday', category: 'project_management' },
  procore: { name: 'Procore', category: 'project_management', oauth_configured: true },
  jobber: { name: 'Jobber', category: 'crm' },
  dropbox: { name: 'Dropbox', category: 'documents' },
  github: { name: 'GitHub', category: 'developer' },
  hubspot: { name: 'HubSpot', category: 'crm', oauth_configured: true },
  zoho: { name: 'Zoho CRM', category: 'crm' },
  zoho_people: {
    name: 'Zoho People',
    category: 'hr',
    connection_status: 'connected',
    connect_level: 'user',
  },
  clio: { name: 'Clio', category: 'verticals', oauth_configured: true },
  opendental: { name: 'Open Dental', category: 'verticals' },
  quickbooks: {
    name: 'QuickBooks',
    category: 'finance',
    description: 'Invoices, payments and what is still owed.',
    connection_status: 'connected',
    connected_account: ACCOUNT.name,
  },
  stripe: { name: 'Stripe', category: 'finance' },
  paypal: {
    name: 'PayPal',
    category: 'finance',
    connection_status: 'connected',
    webhook_url_path: '/integrations/paypal/webhook/brightwater',
    webhook_configured: false,
  },
  square: {
    name: 'Square',
    category: 'finance',
    connection_status: 'connected',
    locations: [
      { id: 'yard', name: 'Yard' },
      { id: 'shop', name: 'Shop' },
    ],
    location_selection_required: true,
  },
  harvest: { name: 'Harvest', category: 'finance', oauth_configured: true },
  upwork: { name: 'Upwork', category: 'finance', oauth_configured: true },
  paymo: { name: 'Paymo', category: 'finance' },
  mailchimp: {
    name: 'Mailchimp',
    category: 'marketing',
    connection_status: 'error',
    connection_error: 'Mailchimp no longer accepts the saved key.',
  },
}

/**
 * The order of the spreads matters: defaults come first and the sample last, so that the sample
 * wins. Zoho People gets 'admin' from its scope, then its own 'user' replaces that, while the
 * scope stays 'company'. Only a connected or active service gets the time of a last check;
 * otherwise the condition is false, and spreading false adds no field. Leave a field out of a
 * sample rather than setting it to undefined, which would overwrite the default.
 */
const complete = (scope: OutsideService['scope'], sample: Sample): OutsideService => ({
  connection_status: 'disconnected',
  connect_level: scope === 'company' ? 'admin' : 'user',
  scope,
  ...(['connected', 'active'].includes(sample.connection_status ?? '') && {
    last_successful_check_at: daysFromNow(-1, '16:20'),
  }),
  ...sample,
})

/**
 * Personal services come first, then those of the company, each in the order in which its table is
 * written. A key that stood in both tables would appear twice, since nothing merges them. The last
 * `map` changes no values: `as const` makes the pairs readonly, and copying them gives the mutable
 * pairs that the declared type asks for.
 */
export const SERVICES: [key: string, service: OutsideService][] = [
  ...Object.entries(OWN).map(([key, it]) => [key, complete('personal', it)] as const),
  ...Object.entries(COMPANY).map(([key, it]) => [key, complete('company', it)] as const),
].map(([key, service]) => [key, service])

/** What the assistant can do with a service, by intent. */
export const ABILITIES: Record<string, Record<string, string>> = {
  google_drive: {
    'drive.recent': 'Lists files that were changed lately.',
    'drive.list': 'Looks through folders.',
    'drive.read': 'Reads files and answers questions about them.',
  },
  jobnimbus: {
    'jobnimbus.schedule.today': 'Reads the schedule.',
    'jobnimbus.activity.list': 'Sums up what happened on a job.',
    'jobnimbus.task.create': 'Creates tasks after you confirm them.',
  },
  quickbooks: { 'finance.invoice.search': 'Finds invoices and what is still owed.' },
  slack: {
    'slack.channels': 'Lists channels.',
    'slack.unread': 'Reads new messages.',
    'slack.search': 'Searches messages.',
  },
}
