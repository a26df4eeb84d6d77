import {
  Brain,
  Bug,
  CircleCheck,
  CirclePlay,
  Compass,
  Contact,
  FolderKanban,
  Headset,
  Landmark,
  ListChecks,
  Megaphone,
  MessagesSquare,
  Mic,
  Newspaper,
  Palette,
  Receipt,
  Repeat,
  ShoppingBag,
  ShoppingCart,
  SlidersHorizontal,
  TrendingUp,
  Users,
} from 'lucide-react'
import { ProviderIcon, type IconChoice } from '../../kit/icons/index.ts'
import { WORKSPACE_PANELS, type PanelId, type WorkspacePanelId } from '../../lib/panels.ts'
import { ALL_PROJECTS, MY_COMPANY, type Destination } from '../panels/destinations.ts'
import type { SectionId } from '../state/menus.ts'
import { isTeam, managesTools, notClients, type AccountRule } from '../state/tools.ts'

export interface ToolEntry {
  label: string
  icon: IconChoice
  opens: Destination
  /** Who sees the entry, among the users with access to the tool. */
  isFor: AccountRule | undefined
}

export interface ToolSection {
  id: SectionId
  title: string
  isFor?: AccountRule
  /** Who sees the button for the tool settings in the section's header. */
  canCustomize?: AccountRule
  /** Show the section even if it has no entries. */
  staysEmpty?: boolean
  /** Background tasks are listed below the entries. */
  hasBackgroundWork?: true
  entries: readonly ToolEntry[]
}

const everyone: AccountRule = () => true

/** Entries that show data of other services are hidden until the user turns them on. */
const HIDDEN_AT_FIRST: readonly string[] = ['email_inbox', 'calendar', ...WORKSPACE_PANELS]

/** Rule for entries that the user can show or hide. */
const shown =
  (key: string): AccountRule =>
  ({ workspaceMenu }) =>
    workspaceMenu?.effective[key] ?? !HIDDEN_AT_FIRST.includes(key)

const entry = (
  label: string,
  icon: IconChoice,
  opens: PanelId | Destination,
  isFor?: AccountRule,
): ToolEntry => ({
  label,
  icon,
  opens: typeof opens === 'string' ? ({ panel: opens } as Destination) : opens,
  isFor,
})

const service = (panel: WorkspacePanelId, label: string) =>
  entry(label, <ProviderIcon provider={panel.replace('_workspace', '')} />, panel, shown(panel))

/** All sections of the tools menu, in the order in which they are displayed. */
export const TOOL_SECTIONS: readonly ToolSection[] = [
  {
    id: 'right-tools',
    title: 'MY WORKSPACE',
    canCustomize: everyone,
    entries: [
      entry('My Profile', 'person', 'profile'),
      entry('Email Inbox', 'mail', 'email_inbox', shown('email_inbox')),
      entry('Calendar', 'calendar', 'calendar', shown('calendar')),
      entry('Reminders', 'bell', 'reminders', shown('reminders')),
      entry('Files', 'folder', 'files'),
      entry('Daily Tasks', <CircleCheck />, 'daily_tasks', shown('daily_tasks')),
      entry('Goals', 'goal', 'goals', shown('goals')),
      entry('Planning', <ListChecks />, 'plans', shown('plans')),
      entry('Contacts', <Contact />, 'contacts'),
      entry(
        'My Company',
        'building',
        MY_COMPANY,
        (account) => isTeam(account) && shown('my_company')(account),
      ),
      entry('Report a Bug', <Bug />, { name: 'bug_report', description: '' }),
    ],
  },
  {
    id: 'right-integrations',
    title: 'INTEGRATIONS',
    canCustomize: everyone,
    entries: [
      entry('Integration Setup', 'settings', 'integrations'),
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
    canCustomize: managesTools,
    entries: [
      entry('Service Requests', <Headset />, 'service_requests'),
      entry('Document Review', 'clipboard', 'document_review_library'),
      entry('Meeting Notes', <Mic />, 'meeting_notes'),
      entry('Time Tracking', 'clock', 'time_tracking'),
      entry('Client Companies', 'building', 'companies'),
      entry('Project Manager', <FolderKanban />, ALL_PROJECTS),
    ],
  },
  {
    id: 'right-sales',
    title: 'SALES & MARKETING',
    canCustomize: managesTools,
    entries: [
      entry('Market Intelligence', <TrendingUp />, 'market_intelligence'),
      entry('Lead Tracker', 'target', 'lead_tracker'),
      entry('Creatives', <Palette />, 'creatives'),
      entry('Campaigns', <Megaphone />, 'campaigns'),
      entry('Newsletters', <Newspaper />, 'newsletters'),
      entry('Website Manager', 'globe', 'website_manager'),
      entry('Website Chats', <MessagesSquare />, 'website_conversations'),
    ],
  },
  {
    id: 'right-finance-commerce',
    title: 'FINANCE & COMMERCE',
    canCustomize: managesTools,
    entries: [
      entry('Expense Tracker', <Receipt />, 'budget'),
      entry('Finance Desk', <Landmark />, 'finance'),
      entry('Commerce Desk', <ShoppingBag />, 'commerce'),
      entry('Purchasing', <ShoppingCart />, 'supplies'),
    ],
  },
  {
    id: 'right-automation',
    title: 'AUTOMATION',
    canCustomize: managesTools,
    hasBackgroundWork: true,
    entries: [entry('Routines', <Repeat />, 'routines'), entry('Workflows', 'bolt', 'workflows')],
  },
  {
    id: 'right-admin',
    title: 'TEAM ADMINISTRATION',
    entries: [
      entry('Usage & Analytics', 'chart', 'usage'),
      entry('User Manager', <Users />, 'users'),
      entry('Bug Reports', <Bug />, 'bug_reports'),
    ],
  },
  {
    id: 'right-account-owner',
    title: 'SETTINGS & ACCOUNT',
    isFor: notClients,
    staysEmpty: true,
    entries: [
      entry('Customize Tools', <SlidersHorizontal />, 'tool_menu'),
      entry('Memory Manager', <Brain />, 'memory'),
      entry('System Settings', 'settings', 'account_settings'),
    ],
  },
  {
    id: 'right-help',
    title: 'HELP TOOLS',
    entries: [
      entry('Video Tutorials', <CirclePlay />, 'tutorials'),
      entry('FAQs', 'help', 'faq'),
      entry('Take the Tour', <Compass />, { name: 'setup_wizard' }),
      entry('Help Guide', 'book', 'help'),
      entry('Privacy Policy', 'shield', 'privacy'),
    ],
  },
]
