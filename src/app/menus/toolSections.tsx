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
import type { PanelId, WorkspacePanelId } from '../../lib/panels.ts'
import { ALL_PROJECTS, MY_COMPANY, type Place } from '../panels/places.ts'
import {
  isTeam,
  isToolEnabled,
  isWorkspaceEntryShown,
  type AccountState,
} from '../state/account.ts'
import type { SectionId } from '../state/menus.ts'

/** Tells whether something is for this user. */
type Who = (account: AccountState) => boolean

export interface ToolEntry {
  label: string
  icon: IconChoice
  opens: Place
  isFor?: Who
}

export interface ToolSection {
  id: SectionId
  title: string
  isFor?: Who
  /** Who gets the way to the tool settings in its header. */
  canCustomize?: Who
  /** It is there also for those who find nothing in it. */
  staysEmpty?: boolean
  /** What goes on in the background is listed below its entries. */
  hasBackgroundWork?: true
  entries: readonly ToolEntry[]
}

const everyone: Who = () => true
const notClients: Who = ({ role }) => role !== 'client'
const admins: Who = ({ role }) => role === 'admin'
const managesTools: Who = ({ toolMenu }) => toolMenu?.can_manage === true
/** The account offers this tool. */
const tool =
  (key: string): Who =>
  (account) =>
    isToolEnabled(account, key)
/** The user wants to see this entry. */
const shown =
  (key: string): Who =>
  (account) =>
    isWorkspaceEntryShown(account, key)
const all =
  (...tests: Who[]): Who =>
  (account) =>
    tests.every((test) => test(account))

const entry = (
  label: string,
  icon: IconChoice,
  opens: PanelId | Place,
  isFor: Who = everyone,
): ToolEntry => ({
  label,
  icon,
  opens: typeof opens === 'string' ? ({ panel: opens } as Place) : opens,
  isFor,
})

const service = (panel: WorkspacePanelId, label: string) =>
  entry(label, <ProviderIcon provider={panel.replace('_workspace', '')} />, panel, shown(panel))

/** The tools menu from top to bottom. */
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
      entry('My Company', 'building', MY_COMPANY, all(isTeam, shown('my_company'))),
      entry('Report a Bug', <Bug />, { name: 'bug_report', description: '' }),
    ],
  },
  {
    id: 'right-integrations',
    title: 'INTEGRATIONS',
    isFor: notClients,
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
    isFor: isTeam,
    canCustomize: managesTools,
    entries: [
      entry('Service Requests', <Headset />, 'service_requests', tool('service_requests')),
      entry(
        'Document Review',
        'clipboard',
        'document_review_library',
        tool('document_review_library'),
      ),
      entry('Meeting Notes', <Mic />, 'meeting_notes', tool('meeting_notes')),
      entry('Time Tracking', 'clock', 'time_tracking', tool('time_tracking')),
      entry('Client Companies', 'building', 'companies', tool('client_companies')),
      entry('Project Manager', <FolderKanban />, ALL_PROJECTS, tool('project_manager')),
    ],
  },
  {
    id: 'right-sales',
    title: 'SALES & MARKETING',
    isFor: (account) => isTeam(account) || isToolEnabled(account, 'lead_tracker'),
    canCustomize: managesTools,
    entries: [
      entry(
        'Market Intelligence',
        <TrendingUp />,
        'market_intelligence',
        tool('market_intelligence'),
      ),
      entry('Lead Tracker', 'target', 'lead_tracker', tool('lead_tracker')),
      entry('Creatives', <Palette />, 'creatives', tool('creatives')),
      entry('Campaigns', <Megaphone />, 'campaigns', tool('campaigns')),
      entry('Newsletters', <Newspaper />, 'newsletters', tool('newsletters')),
      entry('Website Manager', 'globe', 'website_manager', tool('website_manager')),
      entry('Website Chats', <MessagesSquare />, 'website_conversations', tool('website_chats')),
    ],
  },
  {
    id: 'right-finance-commerce',
    title: 'FINANCE & COMMERCE',
    canCustomize: managesTools,
    entries: [
      entry('Expense Tracker', <Receipt />, 'budget', all(admins, tool('expense_tracker'))),
      entry(
        'Finance Desk',
        <Landmark />,
        'finance',
        all(({ financePanelEnabled }) => financePanelEnabled, tool('finance_desk')),
      ),
      entry('Commerce Desk', <ShoppingBag />, 'commerce', all(admins, tool('commerce_desk'))),
      entry('Purchasing', <ShoppingCart />, 'supplies', all(admins, tool('purchasing'))),
    ],
  },
  {
    id: 'right-automation',
    title: 'AUTOMATION',
    canCustomize: managesTools,
    hasBackgroundWork: true,
    entries: [
      entry('Routines', <Repeat />, 'routines', all(notClients, tool('routines'))),
      entry('Workflows', 'bolt', 'workflows', all(admins, tool('workflows'))),
    ],
  },
  {
    id: 'right-admin',
    title: 'TEAM ADMINISTRATION',
    isFor: admins,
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
      entry(
        'Customize Tools',
        <SlidersHorizontal />,
        'tool_menu',
        (account) => managesTools(account) || account.workspaceMenu?.can_manage === true,
      ),
      entry('Memory Manager', <Brain />, 'memory', ({ canAccessMemory }) => canAccessMemory),
      entry('System Settings', 'settings', 'account_settings', ({ isOwner }) => isOwner),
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
