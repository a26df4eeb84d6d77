/*
 * Derives from a prompt's ID who can see it and which integrations it needs. RULES pairs lists of
 * IDs, or their beginnings, with partial rules, and getPromptRules merges the matching ones from
 * top to bottom. Broad rules therefore have to stand above their exceptions, while rules that set
 * different properties add up.
 */
import type { PromptRules } from './entry.ts'
import { matchesAnyPromptId } from './ids.ts'

const ADMINS: PromptRules = { roles: ['admin'] }
const TEAM: PromptRules = { roles: ['admin', 'staff'] }
const NO_CLIENTS: PromptRules = { excludedRoles: ['client'] }
const WEB: PromptRules = { requiresClientToggle: 'web_search' }
const requireAnyIntegration = (...keys: string[]): PromptRules => ({ requiresAnyIntegration: keys })
const requireAllIntegrations = (...keys: string[]): PromptRules => ({
  requiresAllIntegrations: keys,
})

/**
 * Keys of connected services whose prompts are hidden from clients. The IDs of these prompts begin
 * with the service's key.
 */
const TEAM_SERVICES =
  'asana clio confluence harvest hubspot jira jobber jobnimbus mailchimp monday opendental paymo paypal procore quickbooks slack square stripe trello upwork zoho'
/**
 * These three extra services need a connection like the others, but they get no general TEAM rule.
 * Only single prompts, such as github-recent-commits, are limited to the team.
 */
const SERVICES = `${TEAM_SERVICES} dropbox github onedrive`.split(' ')

/** Rules for who can see each prompt. If several rules set the same property, the last one wins. */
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

  ...SERVICES.map((key) => [key, requireAnyIntegration(key)] as const),
  ['people', requireAnyIntegration('zoho_people')],
  ['drive', requireAnyIntegration('google_drive')],
  ['teams', requireAnyIntegration('microsoft_teams')],
  ['calendar', requireAnyIntegration('google_calendar', 'outlook_calendar')],
  ['cross-tasks-calendar-tomorrow', requireAnyIntegration('google_calendar', 'outlook_calendar')],
  ['cross-morning-roundup-post', requireAnyIntegration('google_calendar', 'outlook_calendar')],
  ['cross-morning-roundup-post', requireAllIntegrations('jira', 'github', 'slack')],
  ['cross-jira-zoho-recent', requireAllIntegrations('jira', 'zoho')],
  [
    'email-check email-today email-search email-send',
    requireAnyIntegration('gmail', 'outlook_email', 'imap'),
  ],
  [
    'email-find email-five email-all email-account',
    requireAnyIntegration('gmail', 'outlook_email', 'imap'),
  ],
  ['email-cleanup email-mailbox', requireAnyIntegration('imap', 'outlook_email')],
  ['email-gmail-review', requireAnyIntegration('gmail')],
  ['finance', requireAnyIntegration('quickbooks', 'stripe', 'paypal', 'square')],
  ['finance-overdue-invoices', requireAnyIntegration('quickbooks', 'stripe')],
]

/**
 * For "harvest-sync", TEAM first sets the roles to admin and staff, ADMINS then replaces them with
 * admin alone, and the service rule adds the harvest integration. Lists are replaced, not joined:
 * "finance-overdue-invoices" keeps only quickbooks and stripe. A rule that doesn't match yields
 * `false`, which Object.assign ignores. The new object as target keeps the shared constants
 * unchanged.
 */
export const getPromptRules = (id: string): PromptRules =>
  Object.assign(
    {},
    ...RULES.map(([ids, rules]) => matchesAnyPromptId(ids, id) && rules),
  ) as PromptRules
