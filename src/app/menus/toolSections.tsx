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

const createToolMenuEntry = (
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

const createExternalServiceMenuEntry = (panel: WorkspacePanelId, label: string) =>
  createToolMenuEntry(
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
      createToolMenuEntry('My Profile', 'person', 'profile'),
      createToolMenuEntry(
        'Email Inbox',
        'mail',
        'email_inbox',
        createMenuVisibilityRule('email_inbox'),
      ),
      createToolMenuEntry('Calendar', 'calendar', 'calendar', createMenuVisibilityRule('calendar')),
      createToolMenuEntry('Reminders', 'bell', 'reminders', createMenuVisibilityRule('reminders')),
      createToolMenuEntry('Files', 'folder', 'files'),
      createToolMenuEntry(
        'Daily Tasks',
        <CircleCheck />,
        'daily_tasks',
        createMenuVisibilityRule('daily_tasks'),
      ),
      createToolMenuEntry('Goals', 'goal', 'goals', createMenuVisibilityRule('goals')),
      createToolMenuEntry('Planning', <ListChecks />, 'plans', createMenuVisibilityRule('plans')),
      createToolMenuEntry('Contacts', <Contact />, 'contacts'),
      createToolMenuEntry(
        'My Company',
        'building',
        MY_COMPANY,
        (account) => isTeamMember(account) && createMenuVisibilityRule('my_company')(account),
      ),
      createToolMenuEntry('Report a Bug', <Bug />, { name: 'bug_report', description: '' }),
    ],
  },
  {
    id: 'right-integrations',
    title: 'INTEGRATIONS',
    canCustomize: everyone,
    entries: [
      createToolMenuEntry('Integration Setup', 'settings', 'integrations'),
      createExternalServiceMenuEntry('asana_workspace', 'Asana'),
      createExternalServiceMenuEntry('clio_workspace', 'Clio'),
      createExternalServiceMenuEntry('confluence_workspace', 'Confluence'),
      createExternalServiceMenuEntry('dropbox_workspace', 'Dropbox'),
      createExternalServiceMenuEntry('github_workspace', 'GitHub'),
      createExternalServiceMenuEntry('google_drive_workspace', 'Google Drive'),
      createExternalServiceMenuEntry('hubspot_workspace', 'HubSpot'),
      createExternalServiceMenuEntry('jira_workspace', 'Jira'),
      createExternalServiceMenuEntry('jobber_workspace', 'Jobber'),
      createExternalServiceMenuEntry('jobnimbus_workspace', 'JobNimbus'),
      createExternalServiceMenuEntry('monday_workspace', 'Monday'),
      createExternalServiceMenuEntry('onedrive_workspace', 'OneDrive'),
      createExternalServiceMenuEntry('opendental_workspace', 'Open Dental'),
      createExternalServiceMenuEntry('procore_workspace', 'Procore'),
      createExternalServiceMenuEntry('slack_workspace', 'Slack'),
      createExternalServiceMenuEntry('teams_workspace', 'Teams'),
      createExternalServiceMenuEntry('trello_workspace', 'Trello'),
      createExternalServiceMenuEntry('zoho_workspace', 'Zoho CRM'),
      createExternalServiceMenuEntry('zoho_people_workspace', 'Zoho People'),
    ],
  },
  {
    id: 'right-management',
    title: 'CLIENT & PROJECT WORK',
    canCustomize: canManageTools,
    entries: [
      createToolMenuEntry('Service Requests', <Headset />, 'service_requests'),
      createToolMenuEntry('Document Review', 'clipboard', 'document_review_library'),
      createToolMenuEntry('Meeting Notes', <Mic />, 'meeting_notes'),
      createToolMenuEntry('Time Tracking', 'clock', 'time_tracking'),
      createToolMenuEntry('Client Companies', 'building', 'companies'),
      createToolMenuEntry('Project Manager', <FolderKanban />, ALL_PROJECTS),
    ],
  },
  {
    id: 'right-sales',
    title: 'SALES & MARKETING',
    canCustomize: canManageTools,
    entries: [
      createToolMenuEntry('Market Intelligence', <TrendingUp />, 'market_intelligence'),
      createToolMenuEntry('Lead Tracker', 'target', 'lead_tracker'),
      createToolMenuEntry('Creatives', <Palette />, 'creatives'),
      createToolMenuEntry('Campaigns', <Megaphone />, 'campaigns'),
      createToolMenuEntry('Newsletters', <Newspaper />, 'newsletters'),
      createToolMenuEntry('Website Manager', 'globe', 'website_manager'),
      createToolMenuEntry('Website Chats', <MessagesSquare />, 'website_conversations'),
    ],
  },
  {
    id: 'right-finance-commerce',
    title: 'FINANCE & COMMERCE',
    canCustomize: canManageTools,
    entries: [
      createToolMenuEntry('Expense Tracker', <Receipt />, 'budget'),
      createToolMenuEntry('Finance Desk', <Landmark />, 'finance'),
      createToolMenuEntry('Commerce Desk', <ShoppingBag />, 'commerce'),
      createToolMenuEntry('Purchasing', <ShoppingCart />, 'supplies'),
    ],
  },
  {
    id: 'right-automation',
    title: 'AUTOMATION',
    canCustomize: canManageTools,
    hasBackgroundWork: true,
    entries: [
      createToolMenuEntry('Routines', <Repeat />, 'routines'),
      createToolMenuEntry('Workflows', 'bolt', 'workflows'),
    ],
  },
  {
    id: 'right-admin',
    title: 'TEAM ADMINISTRATION',
    entries: [
      createToolMenuEntry('Usage & Analytics', 'chart', 'usage'),
      createToolMenuEntry('User Manager', <Users />, 'users'),
      createToolMenuEntry('Bug Reports', <Bug />, 'bug_reports'),
    ],
  },
  {
    id: 'right-account-owner',
    title: 'SETTINGS & ACCOUNT',
    isVisibleTo: isNotClientUser,
    showsWhenEmpty: true,
    entries: [
      createToolMenuEntry('Customize Tools', <SlidersHorizontal />, 'tool_menu'),
      createToolMenuEntry('Memory Manager', <Brain />, 'memory'),
      createToolMenuEntry('System Settings', 'settings', 'account_settings'),
    ],
  },
  {
    id: 'right-help',
    title: 'HELP TOOLS',
    entries: [
      createToolMenuEntry('Video Tutorials', <CirclePlay />, 'tutorials'),
      createToolMenuEntry('FAQs', 'help', 'faq'),
      createToolMenuEntry('Take the Tour', <Compass />, { name: 'setup_wizard' }),
      createToolMenuEntry('Help Guide', 'book', 'help'),
      createToolMenuEntry('Privacy Policy', 'shield', 'privacy'),
    ],
  },
]
