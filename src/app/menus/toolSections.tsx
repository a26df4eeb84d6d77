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
import { isTeamMember, canManageTools, isNotClient, type AccountRule } from '../state/tools.ts'

export interface ToolEntry {
  label: string
  icon: IconChoice
  destination: Destination
  /** Additional rule for who sees the entry. Users without access to the tool never see it. */
  isVisibleTo: AccountRule | undefined
}

export interface ToolSection {
  id: SectionId
  title: string
  isVisibleTo?: AccountRule
  /** Who sees the button for the tool settings in the section's header. */
  canCustomize?: AccountRule
  /** Show the section even if it has no entries. */
  showsWhenEmpty?: boolean
  /** Background tasks are listed below the entries. */
  hasBackgroundWork?: true
  entries: readonly ToolEntry[]
}

const everyone: AccountRule = () => true

/** Entries that show data of other services are hidden until the user turns them on. */
const HIDDEN_BY_DEFAULT: readonly string[] = ['email_inbox', 'calendar', ...WORKSPACE_PANELS]

/** Creates the visibility rule of an entry that users can show or hide in their tool settings. */
const createMenuVisibilityRule =
  (key: string): AccountRule =>
  ({ workspaceMenu }) =>
    workspaceMenu?.effective[key] ?? !HIDDEN_BY_DEFAULT.includes(key)

const createEntry = (
  label: string,
  icon: IconChoice,
  destination: PanelId | Destination,
  isVisibleTo?: AccountRule,
): ToolEntry => ({
  label,
  icon,
  destination:
    typeof destination === 'string' ? ({ panel: destination } as Destination) : destination,
  isVisibleTo,
})

const createServiceEntry = (panel: WorkspacePanelId, label: string) =>
  createEntry(
    label,
    <ProviderIcon provider={panel.replace('_workspace', '')} />,
    panel,
    createMenuVisibilityRule(panel),
  )

/** All sections of the tools menu, in the order in which they are displayed. */
export const TOOL_SECTIONS: readonly ToolSection[] = [
  {
    id: 'right-tools',
    title: 'MY WORKSPACE',
    canCustomize: everyone,
    entries: [
      createEntry('My Profile', 'person', 'profile'),
      createEntry('Email Inbox', 'mail', 'email_inbox', createMenuVisibilityRule('email_inbox')),
      createEntry('Calendar', 'calendar', 'calendar', createMenuVisibilityRule('calendar')),
      createEntry('Reminders', 'bell', 'reminders', createMenuVisibilityRule('reminders')),
      createEntry('Files', 'folder', 'files'),
      createEntry(
        'Daily Tasks',
        <CircleCheck />,
        'daily_tasks',
        createMenuVisibilityRule('daily_tasks'),
      ),
      createEntry('Goals', 'goal', 'goals', createMenuVisibilityRule('goals')),
      createEntry('Planning', <ListChecks />, 'plans', createMenuVisibilityRule('plans')),
      createEntry('Contacts', <Contact />, 'contacts'),
      createEntry(
        'My Company',
        'building',
        MY_COMPANY,
        (account) => isTeamMember(account) && createMenuVisibilityRule('my_company')(account),
      ),
      createEntry('Report a Bug', <Bug />, { name: 'bug_report', description: '' }),
    ],
  },
  {
    id: 'right-integrations',
    title: 'INTEGRATIONS',
    canCustomize: everyone,
    entries: [
      createEntry('Integration Setup', 'settings', 'integrations'),
      createServiceEntry('asana_workspace', 'Asana'),
      createServiceEntry('clio_workspace', 'Clio'),
      createServiceEntry('confluence_workspace', 'Confluence'),
      createServiceEntry('dropbox_workspace', 'Dropbox'),
      createServiceEntry('github_workspace', 'GitHub'),
      createServiceEntry('google_drive_workspace', 'Google Drive'),
      createServiceEntry('hubspot_workspace', 'HubSpot'),
      createServiceEntry('jira_workspace', 'Jira'),
      createServiceEntry('jobber_workspace', 'Jobber'),
      createServiceEntry('jobnimbus_workspace', 'JobNimbus'),
      createServiceEntry('monday_workspace', 'Monday'),
      createServiceEntry('onedrive_workspace', 'OneDrive'),
      createServiceEntry('opendental_workspace', 'Open Dental'),
      createServiceEntry('procore_workspace', 'Procore'),
      createServiceEntry('slack_workspace', 'Slack'),
      createServiceEntry('teams_workspace', 'Teams'),
      createServiceEntry('trello_workspace', 'Trello'),
      createServiceEntry('zoho_workspace', 'Zoho CRM'),
      createServiceEntry('zoho_people_workspace', 'Zoho People'),
    ],
  },
  {
    id: 'right-management',
    title: 'CLIENT & PROJECT WORK',
    canCustomize: canManageTools,
    entries: [
      createEntry('Service Requests', <Headset />, 'service_requests'),
      createEntry('Document Review', 'clipboard', 'document_review_library'),
      createEntry('Meeting Notes', <Mic />, 'meeting_notes'),
      createEntry('Time Tracking', 'clock', 'time_tracking'),
      createEntry('Client Companies', 'building', 'companies'),
      createEntry('Project Manager', <FolderKanban />, ALL_PROJECTS),
    ],
  },
  {
    id: 'right-sales',
    title: 'SALES & MARKETING',
    canCustomize: canManageTools,
    entries: [
      createEntry('Market Intelligence', <TrendingUp />, 'market_intelligence'),
      createEntry('Lead Tracker', 'target', 'lead_tracker'),
      createEntry('Creatives', <Palette />, 'creatives'),
      createEntry('Campaigns', <Megaphone />, 'campaigns'),
      createEntry('Newsletters', <Newspaper />, 'newsletters'),
      createEntry('Website Manager', 'globe', 'website_manager'),
      createEntry('Website Chats', <MessagesSquare />, 'website_conversations'),
    ],
  },
  {
    id: 'right-finance-commerce',
    title: 'FINANCE & COMMERCE',
    canCustomize: canManageTools,
    entries: [
      createEntry('Expense Tracker', <Receipt />, 'budget'),
      createEntry('Finance Desk', <Landmark />, 'finance'),
      createEntry('Commerce Desk', <ShoppingBag />, 'commerce'),
      createEntry('Purchasing', <ShoppingCart />, 'supplies'),
    ],
  },
  {
    id: 'right-automation',
    title: 'AUTOMATION',
    canCustomize: canManageTools,
    hasBackgroundWork: true,
    entries: [
      createEntry('Routines', <Repeat />, 'routines'),
      createEntry('Workflows', 'bolt', 'workflows'),
    ],
  },
  {
    id: 'right-admin',
    title: 'TEAM ADMINISTRATION',
    entries: [
      createEntry('Usage & Analytics', 'chart', 'usage'),
      createEntry('User Manager', <Users />, 'users'),
      createEntry('Bug Reports', <Bug />, 'bug_reports'),
    ],
  },
  {
    id: 'right-account-owner',
    title: 'SETTINGS & ACCOUNT',
    isVisibleTo: isNotClient,
    showsWhenEmpty: true,
    entries: [
      createEntry('Customize Tools', <SlidersHorizontal />, 'tool_menu'),
      createEntry('Memory Manager', <Brain />, 'memory'),
      createEntry('System Settings', 'settings', 'account_settings'),
    ],
  },
  {
    id: 'right-help',
    title: 'HELP TOOLS',
    entries: [
      createEntry('Video Tutorials', <CirclePlay />, 'tutorials'),
      createEntry('FAQs', 'help', 'faq'),
      createEntry('Take the Tour', <Compass />, { name: 'setup_wizard' }),
      createEntry('Help Guide', 'book', 'help'),
      createEntry('Privacy Policy', 'shield', 'privacy'),
    ],
  },
]
