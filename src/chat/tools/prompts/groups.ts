import { matchesAnyPromptId } from './ids.ts'

/**
 * The groups of the prompt library in display order, with the IDs of their prompts. An ID can be
 * shortened: "calendar" includes "calendar-today".
 */
const VISIBLE_GROUPS: Readonly<Record<string, string>> = {
  General: 'general communications phone-support-setup',
  'Cross-Tool Work': 'cross',
  'Daily Work': 'work',
  Calendar: 'calendar',
  Email: 'email',
  'Files & Documents': 'files',
  'Google Drive': 'drive',
  OneDrive: 'onedrive',
  Dropbox: 'dropbox',
  'Plans & Shopping': 'plans shopping',
  Routines: 'routines',
  Projects: 'project projects',
  'Service Requests': 'service-requests',
  Jira: 'jira',
  Asana: 'asana',
  'Monday.com': 'monday',
  Trello: 'trello',
  Confluence: 'confluence',
  GitHub: 'github',
  'Meeting Notes': 'meetings',
  'Company & Contacts': 'company contacts',
  'Writing & Marketing': 'writing',
  'Time & Expenses': 'time expense',
  'Finance Desk': 'finance',
  'Zoho CRM': 'zoho',
  HubSpot: 'hubspot',
  Jobber: 'jobber',
  JobNimbus: 'jobnimbus',
  Clio: 'clio',
  Procore: 'procore',
  'Open Dental': 'opendental',
  QuickBooks: 'quickbooks',
  PayPal: 'paypal',
  'Square Finance': 'square',
  'Stripe Finance': 'stripe',
  Slack: 'slack',
  'Microsoft Teams': 'teams',
  Mailchimp: 'mailchimp',
  'Harvest Time Import': 'harvest',
  'Upwork Time Import': 'upwork',
  'Paymo Time Import': 'paymo',
  'Web, Weather & Travel': 'web weather travel',
  Administration: 'admin',
}

/**
 * Groups of prompts that the library doesn't display. The values are the IDs of their prompts, or
 * the beginnings of these IDs.
 */
const HIDDEN_GROUPS: Readonly<Record<string, string>> = {
  'My Workspace': 'workspace-open',
  Goals: 'goals',
  Conversations: 'folders',
  'Getting Started': 'guided-profile',
  Companies: 'catalog quote guided-company',
  'Market Intelligence': 'mi',
  'Zoho People · HR': 'people',
}

export const PROMPT_GROUP_ORDER: readonly string[] = Object.keys(VISIBLE_GROUPS)

const GROUPS = Object.entries({ ...VISIBLE_GROUPS, ...HIDDEN_GROUPS })

export function getPromptGroup(id: string): string {
  const group = GROUPS.find(([, ids]) => matchesAnyPromptId(ids, id))
  if (!group) throw new Error(`The prompt ${id} belongs to no group.`)
  return group[0]
}
