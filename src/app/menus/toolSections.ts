import type { IconName } from '../../kit/icons/index.ts'
import type { WorkspacePanelId } from '../../lib/panels.ts'
import type { Opening } from '../panels/openings.ts'
import {
  isTeam,
  isToolEnabled,
  isWorkspaceEntryShown,
  type AccountState,
} from '../state/account.ts'
import type { SectionId } from '../state/menus.ts'

type Test = (account: AccountState) => boolean

export interface ToolEntry {
  label: string
  icon: IconName
  opens: Opening
  isFor?: Test
}

export interface ToolSection {
  id: SectionId
  title: string
  isFor?: Test
  /** Who gets the way to the tool settings in its header. */
  canCustomize?: Test
  entries: readonly ToolEntry[]
}

const always: Test = () => true
const notClients: Test = ({ role }) => role !== 'client'
const admins: Test = ({ role }) => role === 'admin'
const tool =
  (key: string): Test =>
  (account) =>
    isToolEnabled(account, key)
const entry =
  (key: string): Test =>
  (account) =>
    isWorkspaceEntryShown(account, key)
const all =
  (...tests: Test[]): Test =>
  (account) =>
    tests.every((test) => test(account))
const managesTools: Test = ({ toolMenu }) => toolMenu?.['can_manage'] === true

const service = (panel: WorkspacePanelId, label: string): ToolEntry => ({
  label,
  icon: 'link',
  opens: { panel },
  isFor: entry(panel),
})

/** The tools menu from top to bottom. */
export const TOOL_SECTIONS: readonly ToolSection[] = [
  {
    id: 'right-tools',
    title: 'MY WORKSPACE',
    canCustomize: always,
    entries: [
      { label: 'My Profile', icon: 'person', opens: { panel: 'profile' } },
      {
        label: 'Email Inbox',
        icon: 'mail',
        opens: { panel: 'email_inbox' },
        isFor: entry('email_inbox'),
      },
      {
        label: 'Calendar',
        icon: 'calendar',
        opens: { panel: 'calendar' },
        isFor: entry('calendar'),
      },
      {
        label: 'Reminders',
        icon: 'bell',
        opens: { panel: 'reminders' },
        isFor: entry('reminders'),
      },
      { label: 'Files', icon: 'folder', opens: { panel: 'files' } },
      {
        label: 'Daily Tasks',
        icon: 'check',
        opens: { panel: 'daily_tasks' },
        isFor: entry('daily_tasks'),
      },
      { label: 'Goals', icon: 'target', opens: { panel: 'goals' }, isFor: entry('goals') },
      { label: 'Planning', icon: 'clipboard', opens: { panel: 'plans' }, isFor: entry('plans') },
      { label: 'Contacts', icon: 'person', opens: { panel: 'contacts' } },
      {
        label: 'My Company',
        icon: 'building',
        opens: { panel: 'company_view', on: { companyId: 'my' } },
        isFor: all(isTeam, entry('my_company')),
      },
    ],
  },
  {
    id: 'right-integrations',
    title: 'INTEGRATIONS',
    isFor: notClients,
    canCustomize: always,
    entries: [
      { label: 'Integration Setup', icon: 'settings', opens: { panel: 'integrations' } },
      service('asana_workspace', 'Asana'),
      service('clio_workspace', 'Clio'),
      service('confluence_workspace', 'Confluence'),
      service('dropbox_workspace', 'Dropbox'),
      service('github_workspace', 'GitHub'),
      service('google_drive_workspace', 'Google Drive'),
      service('hubspot_workspace', 'HubSpot'),
      service('jira_workspace', 'Jira'),
      service('jobber_workspace', 'Jobber'),
      service('jobnimbus_workspace', 'JobNimbus'),
      service('monday_workspace', 'Monday'),
      service('onedrive_workspace', 'OneDrive'),
      service('opendental_workspace', 'Open Dental'),
      service('procore_workspace', 'Procore'),
      service('slack_workspace', 'Slack'),
      service('teams_workspace', 'Teams'),
      service('trello_workspace', 'Trello'),
      service('zoho_workspace', 'Zoho CRM'),
      service('zoho_people_workspace', 'Zoho People'),
    ],
  },
  {
    id: 'right-management',
    title: 'CLIENT & PROJECT WORK',
    isFor: isTeam,
    canCustomize: managesTools,
    entries: [
      {
        label: 'Service Requests',
        icon: 'phone',
        opens: { panel: 'service_requests' },
        isFor: tool('service_requests'),
      },
      {
        label: 'Document Review',
        icon: 'clipboard',
        opens: { panel: 'document_review_library' },
        isFor: tool('document_review_library'),
      },
      {
        label: 'Meeting Notes',
        icon: 'file',
        opens: { panel: 'meeting_notes' },
        isFor: tool('meeting_notes'),
      },
      {
        label: 'Time Tracking',
        icon: 'clock',
        opens: { panel: 'time_tracking' },
        isFor: tool('time_tracking'),
      },
      {
        label: 'Client Companies',
        icon: 'building',
        opens: { panel: 'companies' },
        isFor: tool('client_companies'),
      },
      {
        label: 'Project Manager',
        icon: 'folder',
        opens: { panel: 'projects', on: { mode: 'all' } },
        isFor: tool('project_manager'),
      },
    ],
  },
  {
    id: 'right-sales',
    title: 'SALES & MARKETING',
    isFor: (account) => isTeam(account) || isToolEnabled(account, 'lead_tracker'),
    canCustomize: managesTools,
    entries: [
      {
        label: 'Market Intelligence',
        icon: 'chart',
        opens: { panel: 'market_intelligence' },
        isFor: tool('market_intelligence'),
      },
      {
        label: 'Lead Tracker',
        icon: 'target',
        opens: { panel: 'lead_tracker' },
        isFor: tool('lead_tracker'),
      },
      {
        label: 'Creatives',
        icon: 'image',
        opens: { panel: 'creatives' },
        isFor: all(({ creativesAvailable }) => creativesAvailable, tool('creatives')),
      },
      {
        label: 'Campaigns',
        icon: 'sparkles',
        opens: { panel: 'campaigns' },
        isFor: tool('campaigns'),
      },
      {
        label: 'Newsletters',
        icon: 'mail',
        opens: { panel: 'newsletters' },
        isFor: tool('newsletters'),
      },
      {
        label: 'Website Manager',
        icon: 'globe',
        opens: { panel: 'website_manager', on: { initialScreen: 'chooser' } },
        isFor: tool('website_manager'),
      },
      {
        label: 'Website Chats',
        icon: 'chat',
        opens: { panel: 'website_conversations' },
        isFor: tool('website_chats'),
      },
    ],
  },
  {
    id: 'right-finance-commerce',
    title: 'FINANCE & COMMERCE',
    canCustomize: managesTools,
    entries: [
      {
        label: 'Expense Tracker',
        icon: 'card',
        opens: { panel: 'budget' },
        isFor: all(admins, tool('expense_tracker')),
      },
      {
        label: 'Finance Desk',
        icon: 'money',
        opens: { panel: 'finance' },
        isFor: all(({ financePanelEnabled }) => financePanelEnabled, tool('finance_desk')),
      },
      {
        label: 'Commerce Desk',
        icon: 'chart',
        opens: { panel: 'commerce' },
        isFor: all(admins, tool('commerce_desk')),
      },
      {
        label: 'Purchasing',
        icon: 'clipboard',
        opens: { panel: 'supplies' },
        isFor: all(admins, tool('purchasing')),
      },
    ],
  },
  {
    id: 'right-automation',
    title: 'AUTOMATION',
    canCustomize: managesTools,
    entries: [
      {
        label: 'Routines',
        icon: 'refresh',
        opens: { panel: 'routines' },
        isFor: all(notClients, tool('routines')),
      },
      {
        label: 'Workflows',
        icon: 'bolt',
        opens: { panel: 'workflows' },
        isFor: all(admins, tool('workflows')),
      },
    ],
  },
  {
    id: 'right-admin',
    title: 'TEAM ADMINISTRATION',
    isFor: admins,
    entries: [
      { label: 'Usage & Analytics', icon: 'chart', opens: { panel: 'usage' } },
      { label: 'User Manager', icon: 'person', opens: { panel: 'users' } },
      { label: 'Bug Reports', icon: 'warning', opens: { panel: 'bug_reports' } },
    ],
  },
  {
    id: 'right-account-owner',
    title: 'SETTINGS & ACCOUNT',
    isFor: notClients,
    entries: [
      {
        label: 'Customize Tools',
        icon: 'settings',
        opens: { panel: 'tool_menu' },
        isFor: (account) => managesTools(account) || account.workspaceMenu?.['can_manage'] === true,
      },
      {
        label: 'Memory Manager',
        icon: 'book',
        opens: { panel: 'memory' },
        isFor: ({ canAccessMemory }) => canAccessMemory,
      },
      {
        label: 'System Settings',
        icon: 'settings',
        opens: { panel: 'account_settings' },
        isFor: ({ isOwner }) => isOwner,
      },
    ],
  },
  {
    id: 'right-help',
    title: 'HELP TOOLS',
    entries: [
      { label: 'Video Tutorials', icon: 'play', opens: { panel: 'tutorials' } },
      { label: 'FAQs', icon: 'help', opens: { panel: 'faq' } },
      { label: 'Help Guide', icon: 'book', opens: { panel: 'help' } },
      { label: 'Privacy Policy', icon: 'shield', opens: { panel: 'privacy' } },
    ],
  },
]
