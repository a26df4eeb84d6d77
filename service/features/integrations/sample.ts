/*
 * Provides the data that a world starts with: mailboxes, external services, and descriptions of
 * what the assistant can do with some of them. `integrations.ts` fills its table from `MAILBOXES`
 * and clones `SERVICES` into a map, while `ABILITIES` is looked up by service key there and in
 * `skills.ts`. A key must therefore be spelled the same in each place, including
 * `MAILBOX_SERVICES`. The order of the mailboxes matters too, since the first suitable one becomes
 * a missing default. The import from `integrations.ts` is for types only, which keeps the two
 * modules from depending on each other at run time.
 */
import { ACCOUNT } from '../../company/company.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import type { Mailbox, OutsideService } from './integrations.ts'

/**
 * Builds an address from the company's slug, so `office` gives `office@`, the slug and `.example`.
 * That ending is reserved for examples, so no real mailbox can have such an address. Mailboxes and
 * services both use this function: Google Drive and PayPal show the same address as the “Office”
 * mailbox.
 */
const toSampleEmailAddress = (name: string) => `${name}@${ACCOUNT.slug}.example`

/**
 * The sample mailboxes: one account with email and calendars, one only for email, one that is
 * read-only, and one whose sign-in has expired.
 */
export const MAILBOXES: Partial<Mailbox>[] = [
  {
    uuid: '5f0c8f0e-6f6e-4f0b-9a53-0d1f5f6f7a01',
    provider: 'gmail',
    label: 'Office',
    email_address: toSampleEmailAddress('office'),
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
    email_address: toSampleEmailAddress('estimates'),
    host: `mail.${ACCOUNT.slug}.example`,
  },
  {
    uuid: '5f0c8f0e-6f6e-4f0b-9a53-0d1f5f6f7a03',
    provider: 'outlook',
    label: 'Maya’s Outlook',
    email_address: toSampleEmailAddress('maya'),
    can_write: false,
    calendar_error: 'Microsoft didn’t give access to this calendar. Reference: CAL-4417',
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
 * An entry has to give a name and a category, and `createSampleIntegration` fills in the status,
 * the scope and who may connect the service. Fields that belong to a single service, such as
 * `locations` for Square, are accepted because `OutsideService` allows further fields of unknown
 * type. For the same reason, the compiler doesn't report a misspelled optional field: it simply
 * becomes one more field, and the default stays in force.
 */
type Sample = Partial<OutsideService> & Pick<OutsideService, 'name' | 'category'>

/**
 * Services that each user connects separately. Email and calendar services are connected if the
 * user has a suitable mailbox.
 */
const OWN: Record<string, Sample> = {
  gmail: { name: 'Gmail', category: 'email', description: 'Read and answer mail.' },
  outlook_email: { name: 'Outlook', category: 'email', description: 'Read and answer mail.' },
  google_calendar: {
    name: 'Google Calendar',
    category: 'calendars',
    description: 'View the schedule and plan work with the crew.',
  },
  outlook_calendar: {
    name: 'Outlook Calendar',
    category: 'calendars',
    description: 'View the schedule and plan work with the crew.',
  },
  google_drive: {
    name: 'Google Drive',
    category: 'documents',
    description: 'Photos and documents for every job.',
    connection_status: 'connected',
    connected_account: toSampleEmailAddress('office'),
    scopes: ['Selected files', 'Folder “Jobs”'],
  },
  onedrive: {
    name: 'OneDrive',
    category: 'documents',
    description: 'Contracts and drawings.',
    connection_status: 'connected',
    connected_account: toSampleEmailAddress('maya'),
  },
  github: {
    name: 'GitHub',
    category: 'developer',
    description: 'The website’s code and open issues.',
  },
  zoho: { name: 'Zoho CRM', category: 'crm', description: 'Leads, contacts, and deals.' },
}

/** Common fields of external services that only make a change after the user has confirmed it. */
const GUARDED = {
  quorvin_access_mode: 'guarded_read_write',
  write_safety: 'You approve every change before it’s made.',
}

/** Common fields of financial services, including the settings that the company can change. */
const MONEY = {
  category: 'finance',
  connection_environment: 'production',
  finance_writes_enabled: true,
  write_runtime_available: true,
  write_scope_ready: true,
  draft_creation_enabled: false,
  send_actions_enabled: false,
  expense_tracker_runtime_available: true,
  expense_tracker_auto_draft_deployment_enabled: true,
}

/**
 * Services that are connected once for the whole company. An entry without a status, such as
 * Stripe, starts as `disconnected`. Entries with the status `error` also carry a
 * `connection_error`, which the assistant quotes when asked about the service. QuickBooks, PayPal
 * and Square get their category from `MONEY`. As the shared fields are spread last, they win over
 * fields of the same name above them: to give one service a different `draft_creation_enabled`,
 * put it after the spread. Zoho People sets `connect_level` itself, so users can connect it
 * although it belongs to the company.
 */
const COMPANY: Record<string, Sample> = {
  jobnimbus: {
    name: 'JobNimbus',
    category: 'verticals',
    description: 'Jobs, contacts, and schedules.',
    connection_status: 'active',
    connected_account: ACCOUNT.name,
    credential_type: 'api_key',
    ...GUARDED,
  },
  bluebeam: {
    name: 'Bluebeam',
    category: 'verticals',
    description: 'Drawings with everyone’s comments.',
    connection_status: 'planning',
    capability_stage: 'access_required',
    access_required_copy: 'Bluebeam reviews each company before granting access to its sessions.',
    requestable: true,
  },
  slack: {
    name: 'Slack',
    category: 'communication',
    description: 'The crew’s channels and messages.',
    connection_status: 'connected',
    connected_account: `${ACCOUNT.slug}.slack.example`,
    workspaces: [{ name: '#jobs' }, { name: '#yard' }, { name: '#office' }],
    default_workspace_name: '#jobs',
    ...GUARDED,
  },
  microsoft_teams: {
    name: 'Microsoft Teams',
    category: 'communication',
    description: 'Chats and channels.',
    oauth_configured: true,
  },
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
    connected_account: 'Crew board',
    oauth_configured: true,
    token_help_url: 'https://trello.com/1/authorize?name=Quorvin&response_type=token',
    ...GUARDED,
  },
  jira: {
    name: 'Jira',
    category: 'project_management',
    description: 'Issues and who’s working on them.',
    connection_status: 'error',
    connection_error: 'Jira needs to be reconnected.',
  },
  confluence: {
    name: 'Confluence',
    category: 'documents',
    description: 'The company’s shared knowledge.',
  },
  asana: {
    name: 'Asana',
    category: 'project_management',
    description: 'Tasks and projects.',
    oauth_configured: true,
  },
  monday: { name: 'Monday', category: 'project_management', description: 'Boards and items.' },
  procore: {
    name: 'Procore',
    category: 'project_management',
    description: 'Job sites, RFIs, and punch lists.',
    oauth_configured: true,
  },
  jobber: { name: 'Jobber', category: 'crm', description: 'Visits, quotes, and invoices.' },
  dropbox: { name: 'Dropbox', category: 'documents', description: 'Shared folders.' },
  hubspot: {
    name: 'HubSpot',
    category: 'crm',
    description: 'Contacts, companies, and deals.',
    oauth_configured: true,
  },
  zoho_people: {
    name: 'Zoho People',
    category: 'hr',
    connection_status: 'connected',
    connect_level: 'user',
  },
  clio: {
    name: 'Clio',
    category: 'verticals',
    description: 'Matters, tasks, and time tracking for law firms.',
    oauth_configured: true,
  },
  opendental: {
    name: 'Open Dental',
    category: 'verticals',
    description: 'Appointments and recalls for medical practices.',
  },
  quickbooks: {
    name: 'QuickBooks',
    description: 'Invoices, payments, and unpaid balances.',
    connection_status: 'connected',
    connected_account: ACCOUNT.name,
    provider_account_id: '4620816365',
    oauth_redirect_uris: {
      production: { redirect_uri: 'https://quorvin.example/integrations/quickbooks/callback' },
      sandbox: {
        redirect_uri: 'http://quorvin.example/integrations/quickbooks/callback',
        redirect_uri_problem: 'not_https',
      },
    },
    ...GUARDED,
    ...MONEY,
  },
  stripe: { name: 'Stripe', category: 'finance', description: 'Card payments and subscriptions.' },
  paypal: {
    name: 'PayPal',
    description: 'Invoices and payments.',
    connection_status: 'connected',
    connected_account: toSampleEmailAddress('office'),
    provider_account_id: 'Quorvin',
    webhook_url_path: '/integrations/paypal/webhook/brightwater',
    webhook_configured: false,
    ...MONEY,
  },
  square: {
    name: 'Square',
    description: 'Payments at the yard and in the shop.',
    connection_status: 'connected',
    merchant_id: 'MLB7Q2R',
    locations: [
      { id: 'yard', name: 'Yard' },
      { id: 'shop', name: 'Shop' },
    ],
    location_selection_required: true,
    ...MONEY,
  },
  harvest: {
    name: 'Harvest',
    category: 'finance',
    description: 'Tracked hours.',
    oauth_configured: true,
  },
  upwork: {
    name: 'Upwork',
    category: 'finance',
    description: 'Freelancers’ hours.',
    oauth_configured: true,
  },
  paymo: {
    name: 'Paymo',
    category: 'finance',
    description: 'Tracked hours.',
    connection_status: 'error',
    connection_error: 'Paymo no longer accepts the saved key.',
  },
  mailchimp: {
    name: 'Mailchimp',
    category: 'marketing',
    description: 'Newsletters and their audiences.',
    connection_status: 'connected',
    connected_account: ACCOUNT.name,
  },
}

/**
 * Completes an entry. The defaults come first and the sample last, so whatever the sample sets
 * wins: Zoho People has the scope `company`, which would give `admin`, but its own `connect_level`
 * makes it `user`. The time of the last check is added only for a service that is `connected` or
 * `active`. Trello gets one, while Jira with `error` and Stripe without a status don't, as
 * spreading `false` adds nothing. A field explicitly set to undefined would still replace its
 * default. The time is worked out once, when this module is loaded.
 */
const createSampleIntegration = (
  scope: OutsideService['scope'],
  sample: Sample,
): OutsideService => ({
  connection_status: 'disconnected',
  connect_level: scope === 'company' ? 'admin' : 'user',
  scope,
  ...(['connected', 'active'].includes(sample.connection_status ?? '') && {
    last_successful_check_at: dateTimeFromNow(-1, '16:20'),
  }),
  ...sample,
})

/**
 * Lists the personal services first, from `gmail` to `zoho`, then those of the company, starting
 * with `jobnimbus`. The map in `integrations.ts` keeps this order, and when the assistant looks
 * for a service by name, the first match wins. Keys must be unique across both groups, because in
 * the map a company service would replace a personal one with the same key. The last step turns
 * the read-only pairs that `as const` creates into the changeable pairs of the declared type. Each
 * world clones the list, so its changes don't reach these objects.
 */
export const SERVICES: [key: string, service: OutsideService][] = [
  ...Object.entries(OWN).map(
    ([key, it]) => [key, createSampleIntegration('personal', it)] as const,
  ),
  ...Object.entries(COMPANY).map(
    ([key, it]) => [key, createSampleIntegration('company', it)] as const,
  ),
].map(([key, service]) => [key, service])

/**
 * What the assistant can do with each external service. The keys are the names that the service
 * uses for these actions.
 */
export const ABILITIES: Record<string, Record<string, string>> = {
  google_drive: {
    'drive.recent': 'Lists recently changed files.',
    'drive.list': 'Browses folders.',
    'drive.read': 'Reads files and answers questions about them.',
  },
  onedrive: {
    'onedrive.recent': 'Lists recently changed files.',
    'onedrive.read': 'Reads files and answers questions about them.',
  },
  jobnimbus: {
    'jobnimbus.schedule.today': 'Reads the schedule.',
    'jobnimbus.activity.list': 'Summarizes recent activity on a job.',
    'jobnimbus.task.create': 'Creates tasks after you confirm them.',
  },
  quickbooks: { 'finance.invoice.search': 'Finds invoices and unpaid balances.' },
  paypal: { 'finance.payment.search': 'Finds payments.' },
  square: { 'finance.payment.search': 'Finds payments.' },
  slack: {
    'slack.channels': 'Lists channels.',
    'slack.unread': 'Reads new messages.',
    'slack.search': 'Searches messages.',
  },
}
