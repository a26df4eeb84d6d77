import type { PromptRules } from './entry.ts'
import { covers } from './ids.ts'

const ADMINS: PromptRules = { roles: ['admin'] }
const TEAM: PromptRules = { roles: ['admin', 'staff'] }
const NO_CLIENTS: PromptRules = { excludedRoles: ['client'] }
const WEB: PromptRules = { requiresClientToggle: 'web_search' }
const any = (...keys: string[]): PromptRules => ({ requiresAnyIntegration: keys })
const all = (...keys: string[]): PromptRules => ({ requiresAllIntegrations: keys })

/**
 * Connected services that clients don't see. The IDs of their entries begin with the service's key.
 */
const TEAM_SERVICES =
  'asana clio confluence harvest hubspot jira jobber jobnimbus mailchimp monday opendental paymo paypal procore quickbooks slack square stripe trello upwork zoho'
const SERVICES = `${TEAM_SERVICES} dropbox github onedrive`.split(' ')

/** The rules for each entry. If several rules set the same property, the last one wins. */
const RULES: readonly (readonly [ids: string, rules: PromptRules])[] = [
  [TEAM_SERVICES, TEAM],
  ['mi people teams routines projects meetings company time finance', TEAM],
  ['cross-jira-zoho-recent cross-morning-roundup-post writing-saved-campaigns', TEAM],
  ['github-recent-commits', TEAM],
  ['catalog quote guided-company admin harvest-sync upwork-sync paymo-sync', ADMINS],

  [
    'files-create files-powerpoint-industry files-word-statement files-php-health-check',
    NO_CLIENTS,
  ],
  ['weather travel', NO_CLIENTS],
  ['web', WEB],

  ...SERVICES.map((key) => [key, any(key)] as const),
  ['people', any('zoho_people')],
  ['drive', any('google_drive')],
  ['teams', any('microsoft_teams')],
  ['calendar', any('google_calendar', 'outlook_calendar')],
  ['cross-tasks-calendar-tomorrow', any('google_calendar', 'outlook_calendar')],
  ['cross-morning-roundup-post', any('google_calendar', 'outlook_calendar')],
  ['cross-morning-roundup-post', all('jira', 'github', 'slack')],
  ['cross-jira-zoho-recent', all('jira', 'zoho')],
  ['email-check email-today email-search email-send', any('gmail', 'outlook_email', 'imap')],
  ['email-find email-five email-all email-account', any('gmail', 'outlook_email', 'imap')],
  ['email-cleanup email-mailbox', any('imap', 'outlook_email')],
  ['email-gmail-review', any('gmail')],
  ['finance', any('quickbooks', 'stripe', 'paypal', 'square')],
  ['finance-overdue-invoices', any('quickbooks', 'stripe')],
]

export const rulesOf = (id: string): PromptRules =>
  Object.assign({}, ...RULES.map(([ids, rules]) => covers(ids, id) && rules)) as PromptRules
