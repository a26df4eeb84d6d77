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
import { isTeamMember, canManageTools, isNotClientUser, type AccountRule } from '../state/tools.ts'

export interface ToolEntry {
  label: string
  icon: IconChoice
  destination: Destination
  /**
   * Additional rule for which users see the menu entry. Users without access to the tool never see
   * it.
   */
  isVisibleTo: AccountRule | undefined
}

export interface ToolSection {
  id: SectionId
  title: string
  isVisibleTo?: AccountRule
  /** Who sees the button for the tool settings in the section's header. */
  canCustomize?: AccountRule
  /** Whether to show the section even if it has no entries. */
  showsWhenEmpty?: boolean
  /** Whether background tasks are listed below the entries. */
  hasBackgroundWork?: true
  entries: readonly ToolEntry[]
}

const everyone: AccountRule = () => true

/**
 * Tools that show data of other services, such as email. They are hidden in the menu until the user
 * turns them on.
 */
const HIDDEN_BY_DEFAULT: readonly string[] = ['email_inbox', 'calendar', ...WORKSPACE_PANELS]

/** Creates the visibility rule of an entry that users can show or hide in their tool settings. */
const createMenuVisibilityRule =
  (key: string): AccountRule =>
  ({ workspaceMenu }) =>
    workspaceMenu?.effective[key] ?? !HIDDEN_BY_DEFAULT.includes(key)

const createToolEntry = (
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

const createExternalServiceEntry = (panel: WorkspacePanelId, label: string) =>
  createToolEntry(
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
      createToolEntry('My Profile', 'person', 'profile'),
      createToolEntry(
        'Email Inbox',
        'mail',
        'email_inbox',
        createMenuVisibilityRule('email_inbox'),
      ),
      createToolEntry('Calendar', 'calendar', 'calendar', createMenuVisibilityRule('calendar')),
      createToolEntry('Reminders', 'bell', 'reminders', createMenuVisibilityRule('reminders')),
      createToolEntry('Files', 'folder', 'files'),
      createToolEntry(
        'Daily Tasks',
        <CircleCheck />,
        'daily_tasks',
        createMenuVisibilityRule('daily_tasks'),
      ),
      createToolEntry('Goals', 'goal', 'goals', createMenuVisibilityRule('goals')),
      createToolEntry('Planning', <ListChecks />, 'plans', createMenuVisibilityRule('plans')),
      createToolEntry('Contacts', <Contact />, 'contacts'),
      createToolEntry(
        'My Company',
        'building',
        MY_COMPANY,
        (account) => isTeamMember(account) && createMenuVisibilityRule('my_company')(account),
      ),
      createToolEntry('Report a Bug', <Bug />, { name: 'bug_report', description: '' }),
    ],
  },
  {
    id: 'right-integrations',
    title: 'INTEGRATIONS',
    canCustomize: everyone,
    entries: [
      createToolEntry('Integration Setup', 'settings', 'integrations'),
      createExternalServiceEntry('asana_workspace', 'Asana'),
      createExternalServiceEntry('clio_workspace', 'Clio'),
      createExternalServiceEntry('confluence_workspace', 'Confluence'),
      createExternalServiceEntry('dropbox_workspace', 'Dropbox'),
      createExternalServiceEntry('github_workspace', 'GitHub'),
      createExternalServiceEntry('google_drive_workspace', 'Google Drive'),
      createExternalServiceEntry('hubspot_workspace', 'HubSpot'),
      createExternalServiceEntry('jira_workspace', 'Jira'),
      createExternalServiceEntry('jobber_workspace', 'Jobber'),
      createExternalServiceEntry('jobnimbus_workspace', 'JobNimbus'),
      createExternalServiceEntry('monday_workspace', 'Monday'),
      createExternalServiceEntry('onedrive_workspace', 'OneDrive'),
      createExternalServiceEntry('opendental_workspace', 'Open Dental'),
      createExternalServiceEntry('procore_workspace', 'Procore'),
      createExternalServiceEntry('slack_workspace', 'Slack'),
      createExternalServiceEntry('teams_workspace', 'Teams'),
      createExternalServiceEntry('trello_workspace', 'Trello'),
      createExternalServiceEntry('zoho_workspace', 'Zoho CRM'),
      createExternalServiceEntry('zoho_people_workspace', 'Zoho People'),
    ],
  },
  {
    id: 'right-management',
    title: 'CLIENT & PROJECT WORK',
    canCustomize: canManageTools,
    entries: [
      createToolEntry('Service Requests', <Headset />, 'service_requests'),
      createToolEntry('Document Review', 'clipboard', 'document_review_library'),
      createToolEntry('Meeting Notes', <Mic />, 'meeting_notes'),
      createToolEntry('Time Tracking', 'clock', 'time_tracking'),
      createToolEntry('Client Companies', 'building', 'companies'),
      createToolEntry('Project Manager', <FolderKanban />, ALL_PROJECTS),
    ],
  },
  {
    id: 'right-sales',
    title: 'SALES & MARKETING',
    canCustomize: canManageTools,
    entries: [
      createToolEntry('Market Intelligence', <TrendingUp />, 'market_intelligence'),
      createToolEntry('Lead Tracker', 'target', 'lead_tracker'),
      createToolEntry('Creatives', <Palette />, 'creatives'),
      createToolEntry('Campaigns', <Megaphone />, 'campaigns'),
      createToolEntry('Newsletters', <Newspaper />, 'newsletters'),
      createToolEntry('Website Manager', 'globe', 'website_manager'),
      createToolEntry('Website Chats', <MessagesSquare />, 'website_conversations'),
    ],
  },
  {
    id: 'right-finance-commerce',
    title: 'FINANCE & COMMERCE',
    canCustomize: canManageTools,
    entries: [
      createToolEntry('Expense Tracker', <Receipt />, 'budget'),
      createToolEntry('Finance Desk', <Landmark />, 'finance'),
      createToolEntry('Commerce Desk', <ShoppingBag />, 'commerce'),
      createToolEntry('Purchasing', <ShoppingCart />, 'supplies'),
    ],
  },
  {
    id: 'right-automation',
    title: 'AUTOMATION',
    canCustomize: canManageTools,
    hasBackgroundWork: true,
    entries: [
      createToolEntry('Routines', <Repeat />, 'routines'),
      createToolEntry('Workflows', 'bolt', 'workflows'),
    ],
  },
  {
    id: 'right-admin',
    title: 'TEAM ADMINISTRATION',
    entries: [
      createToolEntry('Usage & Analytics', 'chart', 'usage'),
      createToolEntry('User Manager', <Users />, 'users'),
      createToolEntry('Bug Reports', <Bug />, 'bug_reports'),
    ],
  },
  {
    id: 'right-account-owner',
    title: 'SETTINGS & ACCOUNT',
    isVisibleTo: isNotClientUser,
    showsWhenEmpty: true,
    entries: [
      createToolEntry('Customize Tools', <SlidersHorizontal />, 'tool_menu'),
      createToolEntry('Memory Manager', <Brain />, 'memory'),
      createToolEntry('System Settings', 'settings', 'account_settings'),
    ],
  },
  {
    id: 'right-help',
    title: 'HELP TOOLS',
    entries: [
      createToolEntry('Video Tutorials', <CirclePlay />, 'tutorials'),
      createToolEntry('FAQs', 'help', 'faq'),
      createToolEntry('Take the Tour', <Compass />, { name: 'setup_wizard' }),
      createToolEntry('Help Guide', 'book', 'help'),
      createToolEntry('Privacy Policy', 'shield', 'privacy'),
    ],
  },
]
